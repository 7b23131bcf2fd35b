import { createLogger } from '../../common/logger.ts';
import { sleep } from '../../common/time.ts';
import { inquiryOutsideOfChats } from '../assistant/searches/inquiry.ts';
import { type Finding, SEARCHES, type Search, type Sources } from '../assistant/searches/searches.ts';
import { namesIn, wordsIn, wordsOf } from '../language/language.ts';
import { describeDay } from '../language/wall-clock.ts';
import { capitalized, listed } from '../language/wording.ts';
import { plain } from '../language/write-markdown.ts';
import { nextSubjectOf } from './follow-ups.ts';
import type { Task } from './tasks.ts';

const logger = createLogger('service');

/** Time to read which step goes on, and to stop it. */
const STEP_MS = 1500;
/** After a failure that could not even be stored, as on a full disk. */
const PAUSE_MS = 10_000;
/** Of each place. While more are read, the service would answer nobody. */
const MOST_FINDINGS = 200;

/** Those that the user has chosen, or all. */
export const searchesOf = ({ places }: Pick<Task, 'places'>): readonly Search[] =>
  places.length === 0 ? SEARCHES : SEARCHES.filter(({ name }) => places.includes(name));

export interface CollectingOptions {
  /** Test switches. */
  readonly takeFailure: () => boolean;
  readonly pace: () => number | undefined;
  readonly pauseMs?: number;
}

/** Works on all tasks that are in progress, each step by step. What it has done so far is stored, so a restart loses nothing. */
export class Collecting {
  readonly #sources: Sources;
  readonly #options: CollectingOptions;
  readonly #working = new Set<number>();

  constructor(sources: Sources, options: CollectingOptions) {
    this.#sources = sources;
    this.#options = options;
  }

  /** Goes on with all that was under way when the service ended. */
  resumeAll(): void {
    for (const { id } of this.#sources.tasks.running()) void this.work(id);
  }

  /** Works on a task until it is done, needs the user or is stopped. */
  async work(id: number): Promise<void> {
    if (this.#working.has(id)) return;
    this.#working.add(id);
    do await sleep(this.#options.pace() ?? STEP_MS);
    while (await this.#advance(id));
    this.#working.delete(id);
  }

  /** Does the next step. Answers false where there is none. */
  async #advance(id: number): Promise<boolean> {
    try {
      // The user may have stopped it meanwhile, or have deleted the account.
      const task = this.#sources.tasks.findRunning(id);
      if (!task) return false;
      if (this.#options.takeFailure()) throw new Error('The step failed as the control interface wants it');
      await this.#step(task);
    } catch (failure) {
      logger.error('A step of a task failed:', failure);
      await this.#fail(id);
    }
    return true;
  }

  async #fail(id: number): Promise<void> {
    const { tasks } = this.#sources;
    try {
      const task = tasks.findRunning(id);
      const next = task && searchesOf(task)[task.found.length];
      if (task) tasks.setStatus(task, 'failed', {}, next ? `Couldn’t search ${next.place}` : 'Couldn’t write the file');
    } catch {
      await sleep(this.#options.pauseMs ?? PAUSE_MS);
    }
  }

  async #step(task: Task): Promise<void> {
    const { tasks, files, reader } = this.#sources;
    const searches = searchesOf(task);
    const next = searches[task.found.length];
    if (next) {
      tasks.keepFound(task, { place: next.place, findings: collect(next, task, this.#sources) }, searches.length);
    } else if (task.found.every(({ findings }) => findings.length === 0)) {
      tasks.setStatus(task, 'needs_you', { questions: task.questions + 1 });
    } else {
      const content = Buffer.from(toMarkdown(task));
      const name = `${capitalized(task.subject).replaceAll('/', '-')}.md`;
      const file = { name, type: 'md', source: 'artifacts', source_id: `task/${task.id}`, tag: '', content };
      const nextSubject = await nextSubjectOf(task, reader);
      await files.add(task.account, file, (resource) => tasks.finish(task, resource, nextSubject));
    }
  }
}

function collect({ find }: Search, { account, subject, time_zone }: Task, sources: Sources): Finding[] {
  const words = wordsOf(subject);
  const names = namesIn(words, `about ${subject}`);
  const isAbout = ({ text, subject = '' }: Finding) => {
    // Other words for them would be told as these: who looks for a department doesn't mean each team.
    const held = wordsIn(`${subject} ${text}`, words, false);
    return text !== '' && (held.length > words.length / 2 || (names.length > 0 && names.every((name) => held.includes(name))));
  };
  return find(inquiryOutsideOfChats(account, words, time_zone, MOST_FINDINGS), sources).filter(isAbout);
}

function toMarkdown({ subject, found, time_zone }: Task): string {
  const places = listed(found.map(({ place }) => place));
  const parts = found
    .filter(({ findings }) => findings.length > 0)
    .map(({ place, findings }) => {
      const quotes = findings.toSorted((a, b) => a.createdAt - b.createdAt).map(({ text, source }) => `> ${plain(text)}\n\n${source}\n`);
      const more = findings.length < MOST_FINDINGS ? '' : `There is more. These ${MOST_FINDINGS} fit best.\n\n`;
      return `## From ${place}\n\n${more}${quotes.join('\n')}`;
    });
  const day = describeDay(Date.now() / 1000, 0, time_zone);
  return [`# ${plain(capitalized(subject))}\n`, `Collected from ${places} on ${day}.\n`, ...parts].join('\n');
}
