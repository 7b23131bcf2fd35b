import { setImmediate as nextTurn } from 'node:timers/promises';
import { isEqual } from '../../common/equal.ts';
import { createLogger } from '../../common/logger.ts';
import { ChatMessageSourceKind } from '../../common/services/chat/message.ts';
import { fileLink } from '../assistant/links.ts';
import type { KnownMeeting } from '../calendar/calendars.ts';
import { findEarlier } from '../calendar/prepare-meeting.ts';
import type { Chat } from '../chat/chats.ts';
import type { ServiceContext } from '../context.ts';
import { isLate } from '../events/banners.ts';
import { fileNameOf } from '../files/file-name.ts';
import type { StoredFile } from '../files/files.ts';
import { say } from '../i18n/texts.ts';
import { DAY_SECONDS, dayOf, describeClock, describeDay, describeMoment, fromWall, toWall } from '../language/wall-clock.ts';
import { readSigns } from '../language/write-markdown.ts';
import type { Recap } from '../recaps/recaps.ts';
import { now } from '../store.ts';
import { untilHeardAgain, untilNextDay } from './heard-again.ts';
import { describeNothing, JOBS, type JobSources, type Section } from './jobs.ts';
import { isMeetingAbout } from './named-meetings.ts';
import { runIdOf } from './outputs.ts';
import { calendarTimeOf, isSchedule, type JobName, meetingTimeOf } from './plan.ts';
import {
  filedOf,
  joinNews,
  MEANT_FOR,
  MOST_TODOS,
  type News,
  tellFiled,
  toBannerText,
  toFileText,
  toMessageText,
  withoutRepeats,
} from './report.ts';
import type { ActiveRoutine } from './routines.ts';
import type { Cause } from './runs.ts';
import { lastTime, nextTime } from './schedule.ts';
import { isAbout } from './subjects.ts';
import { cardsOfTodos, routineAddress, type Telling, tell, tellResult } from './tell-result.ts';
import { hasSaid, toldByOthers } from './told-before.ts';

const logger = createLogger('service');

/** Timers stand still while the computer sleeps, and somebody may set its clock. */
const LONGEST_WAIT_MS = 30_000;
/** After a failure that could not even be stored, as on a full disk. */
const PAUSE_MS = 10_000;
/** Whoever is to hear of the next run so soon needn't hear of one that is made up. */
const SOON_SECONDS = 60 * 60;
const LONG_WEEKEND_SECONDS = 4 * DAY_SECONDS;
/** So long after a meeting, somebody still wants to be reminded of what follows it. */
const AFTER_MEETING_SECONDS = 15 * 60;
/** What was told before the last meeting of a series needn't be told again so soon. */
const REMEMBERED_SECONDS = 4 * DAY_SECONDS;
/** Nobody has more meetings in a day. */
const MOST_OF_DAY = 100;
const FAILED = 'I couldn’t do what was due';
const MOST_WRITING_SECONDS = 15 * 60;
/** Who has just connected doesn't hear everything yet. */
const ARRIVAL_MS = 1000;

type Sources = JobSources & Pick<ServiceContext, 'store' | 'broker' | 'banners' | 'conversations' | 'languages' | 'routineRuns'>;

/** The routine was changed while it worked, or is gone. */
class Outdated extends Error {}

const causeOf = ({ startsAt, occurrenceId }: KnownMeeting): string => `meeting ${startsAt} ${occurrenceId}`;

const keyOf = ({ routine, cause }: Cause): string => `${routine} ${cause}`;

/** What a run has to tell. */
interface Report {
  readonly sections: readonly Section[];
  /** Of what it has looked for in vain. Empty where that isn't worth a word. */
  readonly nothing: string;
  /** When it was looked for. */
  readonly time: number;
}

/**
 * Has the routines of all accounts work one after the other: at their times, after meetings, and again after a failure.
 * All that a run brings forth is one write, so that a service that is killed leaves a whole run or none.
 */
export class RoutineClock {
  readonly #sources: Sources;
  readonly #takeFailure: () => boolean;
  #timer: NodeJS.Timeout | undefined;
  #work: Promise<void> | undefined;
  /** The runs for which a language model is writing, and since when, in seconds. */
  readonly #writing = new Map<string, number>();
  /** Of what was missed, and of the last meeting, by routine: nobody wants one banner for each. They wait for somebody to hear them. */
  readonly #news = new Map<string, News>();

  /** `takeFailure` says whether the next run is to fail. */
  constructor(sources: Sources, takeFailure: () => boolean = () => false) {
    const { broker, calendar, chats, recaps, routines, routineRuns } = sources;
    this.#sources = sources;
    this.#takeFailure = takeFailure;
    routines.onChange((account, id) => {
      // Who begins again makes up nothing.
      routineRuns.giveUp(account, id);
      this.look();
    });
    broker.onArrival(() => setTimeout(() => this.look(), ARRIVAL_MS).unref());
    recaps.onChange(({ status }) => status === 'ready' && this.look());
    calendar.onChange(() => this.look());
    chats.clearAlso(({ account, routine_id }) => routine_id && routines.outputs.removeOfRuns(account, routine_id));
    this.look();
  }

  /** Does what is due, and waits for what comes next. Settles when nothing is left to do now. */
  look(): Promise<void> {
    if (this.#work) return this.#work;
    clearTimeout(this.#timer);
    this.#work = this.#workOff()
      .catch((failure) => {
        logger.error('The routines could not work:', failure);
        return PAUSE_MS;
      })
      .then((wait) => {
        this.#work = undefined;
        this.#timer = setTimeout(() => this.look(), wait).unref();
      });
    return this.#work;
  }

  /** Answers how long there is nothing to do. */
  async #workOff(): Promise<number> {
    const { store, languages, routines, routineRuns } = this.#sources;
    // Others get their turn between two runs.
    for (await nextTurn(); store.open; await nextTurn()) {
      const cause = this.#nextCause();
      if (cause) await languages.speakTo(cause.account, () => this.#run(cause));
      else {
        this.#tellNews();
        const next = Math.min(routines.nextTime() ?? Infinity, routineRuns.nextRetryTime() ?? Infinity);
        return Math.min(LONGEST_WAIT_MS, Math.max(0, next * 1000 - Date.now()));
      }
    }
    return LONGEST_WAIT_MS;
  }

  #nextCause(): Cause | undefined {
    const { routines, routineRuns } = this.#sources;
    const due = routines.due(now());
    return due ? this.#plannedCause(due) : (routineRuns.nextRetry() ?? this.#nextHeard() ?? this.#nextBeside());
  }

  /** The next meeting that Zelu has listened to. Those that a routine isn't for count as done. */
  #nextHeard(): Cause | undefined {
    const { recaps, routines, routineRuns } = this.#sources;
    for (let cause = routineRuns.nextMeeting(); cause; cause = routineRuns.nextMeeting()) {
      const { account } = cause;
      const plan = routines.findActive(account, String(cause.routine))?.plan;
      const { about = '' } = (plan && meetingTimeOf(plan.when)) ?? {};
      const recap = recaps.findByKey(account, routineRuns.recapOf(cause) ?? 0);
      if (!about || (plan && !calendarTimeOf(plan) && recap && this.#isHeardAbout(recap, about))) return cause;
      routineRuns.end(cause);
    }
    return undefined;
  }

  #isHeardAbout({ account, chat, title, started_at, end_at }: Recap, about: string): boolean {
    const { calendar, chats } = this.#sources;
    const isTitled = isAbout(`${title} ${chats.find(account, chat)?.title ?? ''}`, about);
    return (
      isTitled || calendar.between(account, started_at, end_at).some((meeting) => isMeetingAbout(account, meeting, about, this.#sources))
    );
  }

  /** The next meeting of the calendar before or after which a routine is to work. */
  #nextBeside(): Cause | undefined {
    const { calendar, routines, routineRuns } = this.#sources;
    const time = now();
    for (const { account, id, plan, since } of routines.besideMeetings()) {
      const { side, about = '', lead = 0 } = calendarTimeOf(plan) ?? {};
      const [from, to] = side === 'after' ? [Math.max(since, time - AFTER_MEETING_SECONDS), time] : [time, time + lead * 60];
      for (const meeting of calendar.between(account, from, to)) {
        const { startsAt, endsAt } = meeting;
        const isNow = side === 'after' ? endsAt >= from && endsAt <= time : startsAt > time;
        const cause = { account, routine: Number(id), cause: causeOf(meeting), planned_at: time, attempts: 0 };
        if (isNow && !routineRuns.find(cause) && (!about || isMeetingAbout(account, meeting, about, this.#sources))) return cause;
      }
    }
    return undefined;
  }

  /** Of several times that were missed, only the last one counts. */
  #plannedCause({ account, id, plan: { when }, next_at }: ActiveRoutine): Cause {
    const last = isSchedule(when) ? lastTime(when, now(), this.#sources.routines.timeZoneOf(account)) : 0;
    const planned_at = Math.max(next_at ?? 0, last);
    return { account, routine: Number(id), cause: `time ${planned_at}`, planned_at, attempts: 0 };
  }

  async #run(cause: Cause): Promise<void> {
    const { routines, routineRuns } = this.#sources;
    const { account, planned_at } = cause;
    const id = String(cause.routine);
    const routine = routines.findActive(account, id);
    if (!routine) return routineRuns.giveUp(account, id);
    const known = routineRuns.find(cause);
    // The clock was set back since.
    const isDone = known !== undefined && known.state !== 'retrying';
    // The next run tells all of it. A reminder still stands in its chat at once, though without a banner.
    const isSoonTold = !known && !routine.plan.jobs.includes('reminder') && this.#isOvertaken(routine, cause);
    if (isDone || isSoonTold) return routines.setNext(routine, planned_at);
    // A model may write for minutes, and no reminder of another routine is to wait for that.
    if (routine.plan.jobs.includes('text')) return this.#workBeside(routine, cause);
    await this.#try(routine, cause);
  }

  /** Until it is done, it counts as one that is to be tried again: so it is, after the service has ended in the middle of it. */
  #workBeside(routine: ActiveRoutine, cause: Cause): void {
    const { broker, routineRuns } = this.#sources;
    const key = keyOf(cause);
    broker.commit(() => {
      routineRuns.begin(cause, MOST_WRITING_SECONDS);
      if (cause.attempts === 0) this.#planNext(routine, cause);
    });
    if (this.#writing.has(key)) return;
    this.#writing.set(key, now());
    void this.#try(routine, cause).finally(() => {
      this.#writing.delete(key);
      this.look();
    });
  }

  async #try(routine: ActiveRoutine, cause: Cause): Promise<void> {
    const { broker, store } = this.#sources;
    try {
      if (this.#takeFailure()) throw new Error('The run failed as the control interface wants it');
      await this.#carryOut(routine, cause);
    } catch (failure) {
      if (!store.open) return;
      if (failure instanceof Outdated) return;
      logger.error('A routine failed:', failure);
      broker.commit(() => this.#fail(cause));
    }
  }

  async #carryOut(routine: ActiveRoutine, cause: Cause): Promise<void> {
    const { broker, files, routines } = this.#sources;
    const { account, id, name } = routine;
    const chat = routines.openChat(account, id);
    if (!chat) throw new Outdated();
    const report = await this.#read(routine, cause, chat);
    const filed = filedOf(report.sections);
    if (filed.length === 0) return broker.commit(() => this.#tell(routine, cause, report));
    // Each run writes another one.
    const timeZone = routines.timeZoneOf(account);
    const written = `${describeDay(report.time, report.time, timeZone, 'short')}, ${describeClock(report.time, timeZone)}`;
    const fields = { name: fileNameOf(`${name} – ${written}`), type: 'md', source: 'routines', source_id: String(chat.id), tag: '' };
    const content = Buffer.from(toFileText(name, filed));
    await files.add(account, { ...fields, content }, (id) => this.#tell(routine, cause, report, { id, name: fields.name }));
  }

  async #read(routine: ActiveRoutine, cause: Cause, chat: Chat): Promise<Report> {
    const { calendar, recaps, routines, routineRuns } = this.#sources;
    const { account, plan, since } = routine;
    const { when, words = '', jobs } = plan;
    const time = now();
    const timeZone = routines.timeZoneOf(account);
    const key = routineRuns.recapOf(cause);
    const own = key === undefined ? undefined : recaps.findByKey(account, key);
    const coming = routineRuns.meetingOf(cause);
    const meeting = coming === undefined ? undefined : calendar.find(account, coming);
    // Its meeting was deleted before it was tried again.
    const isGone = (key !== undefined && !own) || (coming !== undefined && (!meeting || meeting.isCancelled));
    if (isGone) return { sections: [], nothing: '', time };
    const earlier = meeting ? await findEarlier(account, meeting, this.#sources) : [];
    const isPrepared = meeting !== undefined && (await this.#hasToldOf(earlier, meeting, cause));
    const assignment = {
      ...{ account, chat, words, timeZone, now: time },
      since: own?.started_at ?? since,
      until: untilNextDay(when, time, timeZone),
      next: isSchedule(when) ? nextTime(when, time, timeZone) : undefined,
      meetingsUntil: untilHeardAgain(when, time, timeZone),
      recaps: own ? [own] : meeting ? (isPrepared ? [] : earlier) : recaps.endedSince(account, since),
      ...{ meeting, isPrepared, about: meetingTimeOf(when)?.about },
    };
    const sections: Section[] = [];
    const inVain: JobName[] = [];
    for (const job of jobs) {
      const found = await JOBS[job].find(assignment, this.#sources);
      sections.push(...found);
      if (found.length === 0) inVain.push(job);
    }
    // Before and after a meeting, nobody waits for a word.
    const nothing = (own ?? meeting) ? '' : describeNothing(inVain, assignment, this.#sources, sections.length === 0);
    const news = withoutRepeats(this.#withoutTold(routine, sections));
    const isSaid = hasSaid(routine, news, this.#midnight(account) - DAY_SECONDS, this.#sources);
    return isSaid ? { sections: [], nothing: '', time } : { sections: news, nothing, time };
  }

  /**
   * Who is told in the morning what comes has heard of yesterday's meetings, where another routine tells of them, and who is about to meet
   * somebody of what was told just before. Who wants to hear of a whole week gets all of it.
   */
  #withoutTold(routine: ActiveRoutine, sections: readonly Section[]): readonly Section[] {
    const isBefore = meetingTimeOf(routine.plan.when)?.side === 'before';
    const since = isBefore ? now() - SOON_SECONDS : routine.since;
    const isComing = isBefore || sections.some(({ isInMessage }) => isInMessage);
    if (!isComing || since < now() - LONG_WEEKEND_SECONDS) return sections;
    const isTold = toldByOthers(routine, since, this.#sources);
    return sections.flatMap((section) => {
      if (section.isInMessage || section.lines.length === 0) return section;
      const lines = section.lines.filter((line) => !isTold(line));
      return lines.length > 0 ? { ...section, lines } : [];
    });
  }

  /**
   * Nobody wants to hear each morning what was said in the last stand-up that Zelu was in, nor twice a day the same, before two
   * meetings with the same people.
   */
  async #hasToldOf(earlier: readonly Recap[], { seriesId, startsAt }: KnownMeeting, { account, routine }: Cause): Promise<boolean> {
    const { calendar, routines, routineRuns } = this.#sources;
    const from = Math.max(startsAt - REMEMBERED_SECONDS, ...earlier.map(({ end_at }) => end_at));
    const prepared = calendar
      .between(account, from, startsAt)
      .flatMap((each) => ({ each, run: routineRuns.find({ routine, cause: causeOf(each) }) }))
      .filter(({ each, run }) => run && each.startsAt >= from);
    if (prepared.some(({ each }) => each.seriesId === seriesId)) return true;
    if (earlier.length === 0) return false;
    const told = new Set(routines.outputs.between(String(routine), this.#midnight(account), now() + 1, MOST_OF_DAY).map(({ run }) => run));
    for (const { each, run } of prepared) {
      if (!run || !told.has(run.id)) continue;
      const known = (await findEarlier(account, each, this.#sources)).map(({ key }) => key);
      if (earlier.every(({ key }) => known.includes(key))) return true;
    }
    return false;
  }

  /** Within the write of the caller. */
  #tell(
    { account, id, since, plan }: ActiveRoutine,
    cause: Cause,
    { sections, nothing, time }: Report,
    file?: Pick<StoredFile, 'id' | 'name'>,
  ): void {
    const { broker, routines, routineRuns } = this.#sources;
    const routine = routines.findActive(account, id);
    if (routine?.since !== since || !isEqual(routine.plan.when, plan.when)) throw new Outdated();
    const run = routineRuns.end(cause);
    routines.noteRun(routine, time);
    broker.emit(account, 'proactive', 'executed', String(run.id), { sidekickId: id });
    if (cause.attempts === 0) this.#planNext(routine, cause);
    const [first] = sections;
    if (!first) {
      // By the next day, it's of no use to know that there was nothing.
      if (nothing && cause.planned_at >= this.#midnight(account)) this.#sayNothing(routine, cause, nothing);
      return broker.emit(account, 'sidekick', 'cardUi', id);
    }
    const filed = file ? filedOf(sections) : [];
    const shown = sections.filter((section) => !filed.includes(section));
    const todos = shown.flatMap(({ lines }) => lines.flatMap(({ todo }) => todo ?? [])).slice(0, MOST_TODOS);
    const rest = file && tellFiled(filed, fileLink(file), shown.length === 0);
    // Who wants to hear of their calendar and of open questions has to know that none is open.
    const text = [toMessageText(shown), rest, nothing].filter(Boolean).join('\n\n');
    const [{ text: body, todo } = { text: readSigns(first.lead) }] = first.lines;
    // A to-do that is deleted leaves no words behind.
    const words = todo ? first.lead : body;
    const message = { text: this.#withDelay(routine, cause, text), cardsJson: cardsOfTodos(todos, run) };
    const isNews = !this.#isKnown(routine, sections);
    const output = tellResult(this.#tellingOf(routine, cause), run, { message, words, file: file?.id, isNews }, this.#sources);
    if (isNews) this.#showBanner(routine, cause, sections, runIdOf(output));
  }

  /** Whether other routines have told all of it since yesterday. To-dos and meetings that come are worth another word. */
  #isKnown(routine: Pick<ActiveRoutine, 'account' | 'id'>, sections: readonly Section[]): boolean {
    if (sections.some(({ lines, isInMessage }) => isInMessage || lines.length === 0)) return false;
    const isTold = toldByOthers(routine, now() - DAY_SECONDS, this.#sources);
    return sections.every(({ lines }) => lines.every(isTold));
  }

  #midnight(account: number): number {
    const timeZone = this.#sources.routines.timeZoneOf(account);
    return fromWall(dayOf(toWall(now(), timeZone)), timeZone);
  }

  /** What comes late or after a meeting waits, so that it can share a banner with the news of other routines. */
  #showBanner(routine: ActiveRoutine, cause: Cause, sections: readonly Section[], runId: string): void {
    const { broker, banners, routines } = this.#sources;
    const { account, id, name } = routine;
    if (routines.settings.of(id).is_silent || this.#isOvertaken(routine, cause)) return;
    const delay = this.#tellDelay(account, cause);
    const banner = {
      // Reminders are named after what they say.
      title: sections.some(({ lines, isWritten }) => lines.length > 0 || isWritten) ? name : say('routine.reminder'),
      body: [delay, toBannerText(sections)].filter(Boolean).join(' '),
      deepLink: routineAddress(id),
      notificationId: `routine-${runId}`,
      isMissed: delay !== '',
    };
    if (delay || !this.#isPlanned(cause)) broker.afterCommit(() => this.#news.set(id, { account, name, banner }));
    else banners.show(account, banner);
  }

  /** Whether the routine works at one of its times, and not after a meeting. */
  #isPlanned(cause: Cause): boolean {
    return this.#sources.routineRuns.recapOf(cause) === undefined;
  }

  /** Whether the next run comes soon, and sooner than this one is late. */
  #isOvertaken({ account, plan: { when } }: ActiveRoutine, { planned_at }: Cause): boolean {
    if (!isSchedule(when)) return false;
    const wait = nextTime(when, now(), this.#sources.routines.timeZoneOf(account)) - now();
    return wait < Math.min(SOON_SECONDS, now() - planned_at);
  }

  #tellNews(): void {
    const { broker, banners, languages } = this.#sources;
    const accounts = new Set([...this.#news.values()].map(({ account }) => account).filter((account) => broker.isFollowed(account)));
    for (const account of accounts) {
      const news = [...this.#news].filter(([, each]) => each.account === account);
      for (const [id] of news) this.#news.delete(id);
      languages.speakTo(account, () => banners.show(account, joinNews(news.map(([, each]) => each))));
    }
  }

  /** The next run works as if nothing had happened. */
  #fail(cause: Cause): void {
    const { broker, routines, routineRuns } = this.#sources;
    const { account, planned_at } = cause;
    const routine = routines.findActive(account, String(cause.routine));
    if (!routine) return;
    broker.emit(account, 'proactive', 'executed', '', { sidekickId: routine.id });
    if (cause.attempts === 0) {
      this.#planNext(routine, cause);
      broker.emit(account, 'sidekick', 'cardUi', routine.id);
    }
    if (routineRuns.fail(cause)) return;
    const due = describeMoment(planned_at, now(), routines.timeZoneOf(account));
    this.#say(routine, { ...cause, planned_at: now() }, `${FAILED} ${due}: it failed three times. I’ll try again next time.`);
  }

  #planNext(routine: ActiveRoutine, cause: Cause): void {
    if (this.#isPlanned(cause)) this.#sources.routines.setNext(routine, cause.planned_at);
  }

  /** For which time it was, where that has passed. */
  #tellDelay(account: number, cause: Cause): string {
    // What takes its time to write doesn't come late.
    const writingSeconds = now() - (this.#writing.get(keyOf(cause)) ?? now());
    if (!this.#isPlanned(cause) || !isLate(cause.planned_at + writingSeconds)) return '';
    return `${MEANT_FOR} ${describeMoment(cause.planned_at, now(), this.#sources.routines.timeZoneOf(account))}.`;
  }

  #withDelay({ account }: ActiveRoutine, cause: Cause, text: string): string {
    return [this.#tellDelay(account, cause), text].filter(Boolean).join('\n\n');
  }

  #tellingOf(routine: ActiveRoutine, cause: Cause): Telling {
    const chat = this.#sources.routines.openChat(routine.account, routine.id);
    if (!chat) throw new Outdated();
    return { chat, routine, triggerKind: this.#isPlanned(cause) ? 'schedule' : 'event' };
  }

  /** It takes the place of the last such word: a week of them would hide what was found before. */
  #sayNothing(routine: ActiveRoutine, cause: Cause, nothing: string): void {
    const { broker, chats, conversations, routines } = this.#sources;
    const { chat } = this.#tellingOf(routine, cause);
    const [last] = chats.messages.recent(chat, 1);
    const [output] = routines.outputs.ofRoutine(routine.account, routine.id, 1);
    const isOwn = last?.source?.kind === ChatMessageSourceKind.CHAT_MESSAGE_SOURCE_KIND_TRIGGERED;
    if (isOwn && output?.message !== Number(last.id) && !last.text.startsWith(FAILED)) {
      chats.messages.remove(chat, last.id);
      broker.afterCommit(() => conversations.hide(chat, last.id));
    }
    this.#say(routine, cause, nothing, false);
  }

  /** For what is no result. */
  #say(routine: ActiveRoutine, cause: Cause, text: string, isNews = true): void {
    tell(this.#tellingOf(routine, cause), { text: this.#withDelay(routine, cause, text) }, this.#sources, isNews);
  }
}
