import type { ServiceHost } from '../common/service-host.ts';
import type { Identity } from './accounts/identity.ts';
import type { Broker } from './broker.ts';
import type { Chats } from './chat/chats.ts';
import type { Conversations } from './chat/conversations.ts';
import type { Control } from './control.ts';
import type { Dictionary } from './dictionary/dictionary.ts';
import type { Files } from './files/files.ts';
import type { Caller } from './gateway.ts';
import type { ApiServer } from './http.ts';
import type { LanguageReader } from './language/reader.ts';
import type { Contributions } from './listening/contributions.ts';
import type { Transcripts } from './listening/transcripts.ts';
import type { People } from './people/people.ts';
import type { Speakers } from './people/speakers.ts';
import type { Recaps } from './recaps/recaps.ts';
import type { Recogniser } from './recogniser/recogniser.ts';
import type { Routines } from './routines/routines.ts';
import type { Store } from './store.ts';
import type { Tasks } from './tasks/tasks.ts';
import type { Timelines } from './timeline/timelines.ts';
import type { Todos } from './todos.ts';

/** What a feature is built on and adds its methods to. */
export interface ServiceContext {
  readonly store: Store;
  readonly broker: Broker;
  readonly identity: Identity;
  /** All conversations with their messages. */
  readonly chats: Chats;
  /** What is said in them, for those who have them open. */
  readonly conversations: Conversations;
  /** The terms whose spelling is preferred. */
  readonly dictionary: Dictionary;
  /** All that is uploaded, captured or made by Zelu. */
  readonly files: Files;
  readonly todos: Todos;
  /** What each listening has brought forth. */
  readonly timelines: Timelines;
  /** Knows the words of English. */
  readonly reader: LanguageReader;
  /** Understands what was spoken. */
  readonly recogniser: Recogniser;
  /** What was said in all listening sessions. */
  readonly transcripts: Transcripts;
  /** Paces what Zelu says unasked in a listening. */
  readonly contributions: Contributions;
  /** The written accounts of all listening sessions. */
  readonly recaps: Recaps;
  /** Whom the users know. */
  readonly people: People;
  /** Which of them speak in a listening. */
  readonly speakers: Speakers;
  readonly tasks: Tasks;
  readonly routines: Routines;
  readonly control: Control;
  /** The API server: "/user", "/auth" and the like. */
  readonly api: ApiServer;
  /** The agent server: "/agent". */
  readonly agent: ApiServer;
  /** The native services. */
  readonly native: ServiceHost<Caller>;
  /** Whose access token it is. Refuses every token that isn't valid. */
  readonly accountOf: (accessToken: string) => number;
}
