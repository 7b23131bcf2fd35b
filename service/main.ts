import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { TOKEN_REFUSED } from '../common/gateway.ts';
import { createLogger } from '../common/logger.ts';
import { isUnauthorizedError } from '../common/server/errors.ts';
import { ServiceHost } from '../common/service-host.ts';
import { environment } from '../platform/environment.mjs';
import { removeTemporaryFiles } from '../platform/owner-only-file.ts';
import { openIdentity } from './accounts/identity.ts';
import { createAssistant } from './assistant/assistant.ts';
import { Broker } from './broker.ts';
import { Chats } from './chat/chats.ts';
import { Conversations } from './chat/conversations.ts';
import { Control } from './control.ts';
import { Dictionary } from './dictionary/dictionary.ts';
import { features } from './features.ts';
import { Files } from './files/files.ts';
import { type Caller, Gateway } from './gateway.ts';
import { ApiServer } from './http.ts';
import { LanguageReader } from './language/reader.ts';
import { Contributions } from './listening/contributions.ts';
import { isQuick, paceOf } from './listening/effort.ts';
import { toMessageListening } from './listening/sessions.ts';
import { Transcripts } from './listening/transcripts.ts';
import { People } from './people/people.ts';
import { Speakers } from './people/speakers.ts';
import { listenOnKnownPorts, PortFailure } from './ports.ts';
import { Recaps } from './recaps/recaps.ts';
import { Recogniser } from './recogniser/recogniser.ts';
import { Vocabularies } from './recogniser/vocabularies.ts';
import { Routines } from './routines/routines.ts';
import { DATABASE_FILE, openStore } from './store.ts';
import { Tasks } from './tasks/tasks.ts';
import { Timelines } from './timeline/timelines.ts';
import { Todos } from './todos.ts';

/**
 * The local service: the makers' servers in small, as a process of its own.
 * The launcher starts it, gets its addresses over the process channel, and ends it by closing that channel.
 */

const logger = createLogger('service');
const onFailure = (failure: unknown) => logger.error('A request failed:', failure);

const { ZELU_SERVICE_DATA: directory, ZELU_SERVICE_SECRET: secret, ZELU_SERVICE_ORIGIN: origin } = environment;
if (!directory || !secret || !origin) throw new Error('The service needs its data folder, its secret and the origin of the pages');

const launcher = process.ppid;
const LAUNCHER_CHECK_MS = 1000;

async function start(directory: string, secret: string, origin: string): Promise<void> {
  mkdirSync(directory, { recursive: true, mode: 0o700 });
  removeTemporaryFiles(directory);
  const store = openStore(directory);
  const identity = openIdentity(store);
  const control = new Control();
  const authenticate = (accessToken: string) => identity.sessions.check(accessToken);
  const options = { secret, origin, authenticate, onFailure, onRequest: control.refuse, onAnswered: control.log };
  const api = new ApiServer(options);
  const agent = new ApiServer(options);
  control.serve(api);
  const ownStatus = (failure: unknown) => (isUnauthorizedError(failure) ? TOKEN_REFUSED : undefined);
  const native = new ServiceHost<Caller>(onFailure, ownStatus, control.refuseNative);
  const accountOf = (accessToken: string) => authenticate(accessToken).account;
  const broker = new Broker(store, onFailure);
  const chats = new Chats(store, broker);
  const files = new Files(join(directory, 'files'), store, broker);
  const todos = new Todos(store, broker);
  const dictionary = new Dictionary(store, broker);
  const timelines = new Timelines(store, broker);
  const tasks = new Tasks(store, broker);
  const recaps = new Recaps(store, broker, timelines);
  const recogniser = new Recogniser({ vocabularies: new Vocabularies(store, dictionary) });
  const reader = new LanguageReader();
  const routines = new Routines(store, broker, chats);
  const transcripts = new Transcripts(store, () => recogniser.isAvailable);
  const people = new People(store, (account) => identity.accounts.profile(account).nickname ?? '');
  const speakers = new Speakers({ store, broker, people, transcripts, recaps });
  const contributions = new Contributions((listening) => paceOf(store, listening));
  const conversations = new Conversations({
    chats,
    routines,
    files,
    assistant: createAssistant({
      chats,
      files,
      todos,
      tasks,
      transcripts,
      recaps,
      routines,
      timelines,
      isQuick: (chat) => isQuick(store, chat),
    }),
    listeningOf: (chat) => toMessageListening(store, chat),
    takeFailure: () => control.take('failRun') === true,
    pace: () => control.get<number>('answerPace'),
  });
  const context = {
    store,
    broker,
    identity,
    chats,
    conversations,
    dictionary,
    files,
    todos,
    tasks,
    routines,
    timelines,
    reader,
    recogniser,
    transcripts,
    contributions,
    recaps,
    people,
    speakers,
    control,
    api,
    agent,
    native,
    accountOf,
  };
  for (const feature of features) feature(context);
  const gateway = new Gateway(agent, native);
  api.onPrivate('POST /control/line', ({ body }) => gateway.setCondition(body));

  const descriptors = process.argv.slice(2).map(Number);
  const ports = await listenOnKnownPorts(join(directory, 'ports.json'), api.http, agent.http, descriptors);

  const stop = () => {
    gateway.close();
    store.close();
    process.exit(0);
  };
  process.on('disconnect', stop);
  // A launcher that ends just now, before it has taken the sockets, is never reported as gone: then this process has another parent.
  if (process.connected === false) return stop();
  setInterval(() => (process.ppid !== launcher || process.connected === false) && stop(), LAUNCHER_CHECK_MS).unref();
  process.on('SIGTERM', stop);
  // A Ctrl+C in the terminal reaches this process too; the launcher ends it when the application has quit.
  process.on('SIGINT', () => {});
  process.send?.({ type: 'ready', ...ports });
}

/** One line that says what to do, where there is something that the user can do. */
function describe(failure: Error & { code?: unknown }, directory: string): string {
  if (failure instanceof PortFailure) return failure.message;
  const file = join(directory, DATABASE_FILE);
  switch (/^SQLITE_(CORRUPT|NOTADB|BUSY|FULL)|^ENOSPC/.exec(String(failure.code))?.[0]) {
    case 'SQLITE_CORRUPT':
    case 'SQLITE_NOTADB':
      return `Zelu's database is damaged: ${file}. Put a copy in its place, or move it away to begin anew, then start Zelu again.`;
    case 'SQLITE_BUSY':
      return `Another program uses Zelu's database: ${file}. End that program, then start Zelu again.`;
    case 'SQLITE_FULL':
    case 'ENOSPC':
      return `There is no room left for Zelu's data in ${directory}. Make some, then start Zelu again.`;
    default:
      return String(failure.stack);
  }
}

start(directory, secret, origin).catch((failure: Error) => {
  const message = describe(failure, directory);
  process.send?.({ type: 'failed', message }, () => process.exit(1));
});
