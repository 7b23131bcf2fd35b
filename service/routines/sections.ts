import {
  FetchRoutineDetailV2Response,
  RoutineActivityMode,
  RoutineDetailV2Connector,
  RoutineDetailV2Info,
  RoutineDetailV2Instructions,
  RoutineDetailV2Listening,
  RoutineDetailV2Now,
  RoutineDetailV2Output,
  RoutineDetailV2Reference,
  RoutineDetailV2Run,
  type RoutineEntry,
  RoutineError,
} from '../../common/services/routine/routine.ts';
import { fileAddress } from '../assistant/links.ts';
import type { ServiceContext } from '../context.ts';
import type { StoredFile } from '../files/files.ts';
import { spokenLanguage } from '../i18n/spoken-language.ts';
import { dayOf, fromWall, toWall } from '../language/wall-clock.ts';
import { type Sources as OutputSources, toOutput } from './detail.ts';
import { missingApps } from './missing-apps.ts';
import { type Output, runIdOf } from './outputs.ts';
import type { Run } from './runs.ts';
import { toRoutineSettings } from './settings.ts';

/** A routine as its page shows it, section by section, with what it did on one day. */

type Sources = OutputSources & Pick<ServiceContext, 'calendar' | 'connectors' | 'listenings' | 'routineRuns'>;

/** Nobody looks further back day by day. */
const MOST_DAYS = 60;
/** More than a routine does in a day that works every 15 minutes. */
const MOST_OF_DAY = 100;

const textOf = (day: Date) => day.toISOString().slice(0, 10);
const midnightOf = (day: string) => new Date(`${day}T00:00Z`);

/** The days on which a routine did something, the newest first: each is found from the one after it, however much was done. */
function daysOf(id: string, timeZone: string, { routines, routineRuns }: Sources): string[] {
  const days: string[] = [];
  for (let before = Infinity; days.length < MOST_DAYS; ) {
    const last = Math.max(routineRuns.lastBefore(id, before), routines.outputs.lastBefore(id, before));
    if (last === 0) break;
    const day = dayOf(toWall(last, timeZone));
    days.push(textOf(day));
    before = fromWall(day, timeZone);
  }
  return days;
}

/** Without its ending: pages say of which type a file is. */
const titleOf = ({ name, type }: StoredFile) => (name.endsWith(`.${type}`) ? name.slice(0, -type.length - 1) : name);

function toPart(output: Output, sources: Sources): RoutineDetailV2Output {
  const { outputId, type, id, title, markdown, cardsJson, chatId, createdAt } = toOutput(output, sources);
  const file = type === 'artifact' ? sources.files.find(output.account, output.object_id) : undefined;
  return RoutineDetailV2Output.create({
    ...{ outputId, type, id, title, markdown, cardsJson, chatId, createdAt },
    ...(file && { resId: file.id, resTitle: titleOf(file), resType: file.type }),
  });
}

const toRun = (runId: string, at: number, outcome: Run['state'], outputs: readonly Output[], sources: Sources): RoutineDetailV2Run =>
  RoutineDetailV2Run.create({
    ...{ runId, at, outcome, runCount: 1 },
    outputs: outputs.map((output) => toPart(output, sources)),
    viewedWatermark: outputs[0] && { runId, outputId: String(outputs[0].id) },
  });

/** What a routine did on a day: its runs, and the sessions in which it has found something. The newest come first. */
function activityOn(account: number, id: string, day: string, timeZone: string, sources: Sources) {
  const { listenings, routines, routineRuns } = sources;
  const midnight = midnightOf(day);
  const [from, until] = [fromWall(midnight, timeZone), fromWall(dayOf(midnight, 1), timeZone)];
  const outputs = routines.outputs.between(id, from, until, MOST_OF_DAY);
  const runs = routineRuns.between(id, from, until, MOST_OF_DAY).map((run) => {
    const made = outputs.filter((output) => output.run === run.id);
    const runId = runIdOf({ listening: null, run: run.id });
    return { at: run.ran_at, kind: { $case: 'normal', normal: toRun(runId, run.ran_at, run.state, made, sources) } as const };
  });
  const heard = [...new Set(outputs.flatMap(({ listening }) => listening ?? []))].flatMap((listeningId) => {
    const session = listenings.find(account, { listeningId });
    const found = outputs.filter(({ listening }) => listening === listeningId);
    const [last] = found;
    if (!session || !last) return [];
    const { chat: chatId, started_at: startAt, end_at: endAt } = session;
    const listening = RoutineDetailV2Listening.create({
      ...{ chatId, startAt, endAt: endAt || undefined, ongoing: endAt === 0 },
      runs: [toRun(runIdOf(last), last.created_at, 'done', found, sources)],
    });
    return [{ at: last.created_at, kind: { $case: 'listening', listening } as const }];
  });
  return [...runs, ...heard].toSorted((a, b) => b.at - a.at).map(({ kind }) => ({ kind }));
}

/** Only their capital tells these apps from “the outlook for next week”. */
const ALSO_WORDS = ['Outlook', 'Slack'];

const isNamedIn = (text: string, app: string): boolean =>
  ALSO_WORDS.includes(app) ? text.includes(app) : text.toLowerCase().includes(app.toLowerCase());

function instructionsOf(account: number, { id, triggerText, isBuiltin }: RoutineEntry, sources: Sources): RoutineDetailV2Instructions {
  const { chats, connectors, files, routines } = sources;
  const { goal = '', plan } = routines.instructionsOf(account, id) ?? {};
  const chat = chats.findOfRoutine(account, id);
  const references = [...(chat ? chats.messages.filesOf(chat).keys() : [])].flatMap((file) => files.find(account, file) ?? []);
  const missing = plan ? missingApps(account, plan, sources) : [];
  const wanted = connectors.list(account).filter(({ name, displayName }) => missing.includes(name) || isNamedIn(goal, displayName));
  return RoutineDetailV2Instructions.create({
    ...{ goal, goalFull: goal, when: triggerText, goalEditable: !isBuiltin },
    references: references.map((file) => RoutineDetailV2Reference.create({ type: 'file', title: file.name, ref: fileAddress(file) })),
    connectors: wanted.map(({ name }) => {
      const app = connectors.find(account, name);
      return RoutineDetailV2Connector.create({
        connector: name,
        auth: app && connectors.isConnected(account, app) ? 'connected' : 'needed',
      });
    }),
  });
}

/** Without a day, the last one on which it did something. */
export function sectionsOf(account: number, id: string, date: string, sources: Sources): FetchRoutineDetailV2Response {
  const { files, routines } = sources;
  const routine = routines.find(account, id, spokenLanguage());
  if (!routine || routine.status === 'closed') {
    return FetchRoutineDetailV2Response.create({ error: RoutineError.ROUTINE_ERROR_REJECTED });
  }
  if (date && Number.isNaN(midnightOf(date).getTime()))
    return FetchRoutineDetailV2Response.create({ error: RoutineError.ROUTINE_ERROR_INVALID_INPUT });
  const timeZone = routines.timeZoneOf(account);
  const dates = daysOf(id, timeZone, sources);
  const day = date || dates[0];
  const newest = files.find(account, routines.outputs.filesOf(account, id)[0] ?? '');
  const { name, tagline, iconUrl, status, isBuiltin, lastRunAt, chatId, shared, capabilities, triggerText } = routine;
  return FetchRoutineDetailV2Response.create({
    error: RoutineError.ROUTINE_ERROR_OK,
    info: RoutineDetailV2Info.create({ name, tagline, iconUrl, status, isBuiltin, lastRunAt, chatId, shared, capabilities }),
    header: {
      now:
        newest &&
        RoutineDetailV2Now.create({
          ...{ resId: newest.id, resTitle: titleOf(newest), resType: newest.type, version: newest.version, at: newest.updated_at },
        }),
    },
    activity: {
      ...{ mode: RoutineActivityMode.ROUTINE_ACTIVITY_MODE_DAILY, dates, date: day },
      items: day ? activityOn(account, id, day, timeZone, sources) : [],
    },
    instructions: instructionsOf(account, routine, sources),
    settings: toRoutineSettings(routines.settings.of(id), triggerText),
  });
}
