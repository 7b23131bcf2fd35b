import { join } from 'node:path';
import { createAssistant } from './assistant/assistant.ts';
import { Calendars } from './calendar/calendars.ts';
import { CalendarFiles } from './calendar/files.ts';
import { isUserOf } from './calendar/people.ts';
import { Preparations } from './calendar/preparations.ts';
import { Chats } from './chat/chats.ts';
import { Conversations } from './chat/conversations.ts';
import { Connectors } from './connectors/connectors.ts';
import { Correspondence } from './correspondence/correspondence.ts';
import { Dictionary } from './dictionary/dictionary.ts';
import { Files } from './files/files.ts';
import { ListedFiles } from './files/listed-files.ts';
import { ServiceFrame } from './frame.ts';
import { SearchIndexes } from './full-text.ts';
import { findHomeContent } from './home/content.ts';
import { Insights } from './insights/insights.ts';
import { languageReader } from './language/reader.ts';
import { Contributions } from './listening/contributions.ts';
import { ListeningEfforts } from './listening/effort.ts';
import { ListeningSessions } from './listening/sessions.ts';
import { Transcripts } from './listening/transcripts.ts';
import { AboutYou } from './memory/about-you.ts';
import { Topics } from './memory/topics.ts';
import { namedModel } from './model/language-model.ts';
import { Onboardings } from './onboarding/onboardings.ts';
import { Guests } from './people/guests.ts';
import { People } from './people/people.ts';
import { PersonDocuments } from './people/person-documents.ts';
import { SpokenPromises } from './people/promises.ts';
import { Speakers } from './people/speakers.ts';
import { RecapTodos } from './recaps/recap-todos.ts';
import { Recaps } from './recaps/recaps.ts';
import { Recogniser } from './recogniser/recogniser.ts';
import { RoutineEntryPoints } from './routines/entry-points.ts';
import { Routines } from './routines/routines.ts';
import { RoutineRuns } from './routines/runs.ts';
import { SpokenTodos } from './routines/spoken-todos.ts';
import { Skills } from './skills/skills.ts';
import { Tasks } from './tasks/tasks.ts';
import { Timelines } from './timeline/timelines.ts';
import { Todos } from './todos/todos.ts';
import { Tones } from './tone/tones.ts';

/**
 * What features share, and take from here by name: each store is one line, built from those above it.
 * What only one feature needs, that feature makes for itself.
 */
export class ServiceContext extends ServiceFrame {
  /** The terms whose spelling is preferred. */
  readonly dictionary = new Dictionary(this.store, this.broker);
  /** All that is uploaded, captured or made by Zelu. */
  readonly files = new Files(join(this.directory, 'files'), this.store, this.broker);
  readonly todos = new Todos(this.store, this.broker, this.banners, this.languages);
  readonly tasks = new Tasks(this.store, this.broker);
  /** All chats with their messages. */
  readonly chats = new Chats(this.store, this.broker);
  readonly routines = new Routines(this.store, this.broker, this.chats);
  /** The chats that were begun to make one. */
  readonly routineEntryPoints = new RoutineEntryPoints(this.store, this.chats);

  /** The apps that users have connected. */
  readonly connectors = new Connectors(this.store, this.broker, this.identity.accounts);

  /** The mails and messages that they have brought. */
  readonly correspondence = new Correspondence(
    join(this.directory, 'correspondence'),
    this.store,
    this.broker,
    this.identity.accounts,
    this.connectors,
  );

  /** The meetings of the calendars among them, and of the users' devices. */
  readonly calendar = new Calendars(
    this.store,
    this.broker,
    this.connectors,
    () => this.control.get('unreadableCalendar'),
    (account) => isUserOf(account, this),
  );
  readonly calendarFiles = new CalendarFiles(this.store, this.calendar);
  /** What was written to prepare them. */
  readonly preparations = new Preparations(this.store);

  /** What each listening has brought forth. */
  readonly timelines = new Timelines(this.store, this.broker);
  /** The listening sessions with their recordings. */
  readonly listenings = new ListeningSessions(this.store, this.broker, this.chats, this.timelines);
  /** What routines have done at their times and after meetings. */
  readonly routineRuns = new RoutineRuns(this.store);
  /** How much Zelu does in each listening. */
  readonly efforts = new ListeningEfforts(this.store, this.broker, this.listenings);
  /** Paces what Zelu says unasked in a listening. */
  readonly contributions = new Contributions((listening) => {
    const pace = this.efforts.paceOf(listening);
    return pace === Infinity ? pace : (this.control.get<number>('contributionPace') ?? pace);
  });
  /** Knows nouns, verbs and base forms of English. */
  readonly reader = languageReader;
  /** Writes what can't be quoted, where the user runs one. */
  readonly model = namedModel();
  /** Understands what was spoken. */
  readonly recogniser = new Recogniser({ dictionary: this.dictionary });
  /** What was said in all listening sessions. */
  readonly transcripts = new Transcripts(
    this.store,
    () => this.recogniser.isAvailable,
    () => this.control.get('keepSound') === true,
  );
  /** The written accounts of all listening sessions. */
  readonly recaps = new Recaps(this.store, this.broker, this.timelines);
  /** What users find in one place: files, notes, links and recaps. */
  readonly listedFiles = new ListedFiles(this);
  /** Whom the users know. */
  readonly people = new People(this.store, (account) => this.identity.accounts.profile(account).nickname ?? '');
  /** Which of them speak in a listening. */
  readonly speakers = new Speakers(this);
  /** What keeps coming back in all of this. */
  readonly topics = new Topics(this.store, this.broker);
  /** What was noticed across meetings. */
  readonly insights = new Insights(this.store, this.broker, this.chats);
  /** What is known about each user. */
  readonly aboutYou = new AboutYou(this);
  /** Whom they have met, as their calendars say it. */
  readonly guests = new Guests(this, () => this.control.get('holdGuests') === true);
  /** What was promised in their meetings. */
  readonly promises = new SpokenPromises(this);
  /** What is known about everybody whom they meet more than once. */
  readonly personDocuments = new PersonDocuments(this);
  /** The to-dos that are made of what was said. */
  readonly spokenTodos = new SpokenTodos(this);
  /** Which of them each session has left. */
  readonly recapTodos = new RecapTodos(this);

  /** What the assistant does by command, as each user has set it. */
  readonly skills = new Skills(this.store);
  /** How far the first conversation with each user has come, and what they do. */
  readonly onboardings = new Onboardings(this.store, this.broker, this.chats, this.identity.accounts);
  /** How the users want to be spoken to. */
  readonly tones = new Tones(this.store);

  /** What all searches go by. */
  readonly searchIndexes = new SearchIndexes(this.store);

  /** The chats that are open somewhere, and the answers that are on their way. */
  readonly conversations = new Conversations({
    chats: this.chats,
    routines: this.routines,
    files: this.files,
    assistant: createAssistant(this),
    listeningOf: (chat) => this.listenings.referTo(chat),
    isThere: (account, homeContent) => findHomeContent(account, homeContent, this) !== undefined,
    takeFailure: () => this.control.take('failRun') === true,
    pace: () => this.control.get<number>('answerPace'),
  });
}
