import type { Todo } from '../../../common/server/api/tasks.ts';
import type { Question } from '../../chat/reply.ts';
import type { ServiceContext } from '../../context.ts';
import type { Remark } from '../../language/write-markdown.ts';
import type { ListeningEfforts } from '../../listening/effort.ts';
import type { NamedFile } from '../file-rows.ts';
import type { Pasted } from '../own-requests.ts';
import type { Wanted } from '../wanted.ts';
import { searchAboutYou } from './search-about-you.ts';
import { searchCalendar } from './search-calendar.ts';
import { searchCaptures } from './search-captures.ts';
import { searchCorrespondence } from './search-correspondence.ts';
import { searchFiles } from './search-files.ts';
import { searchInsights } from './search-insights.ts';
import { searchMeetings } from './search-meetings.ts';
import { searchMessages } from './search-messages.ts';
import { searchPeople } from './search-people.ts';
import { searchRecaps } from './search-recaps.ts';
import { searchTodos } from './search-todos.ts';

/** Where the assistant finds and keeps things. */
export interface Sources
  extends Pick<
    ServiceContext,
    | 'chats'
    | 'conversations'
    | 'files'
    | 'todos'
    | 'tasks'
    | 'transcripts'
    | 'recaps'
    | 'recapTodos'
    | 'routines'
    | 'routineEntryPoints'
    | 'people'
    | 'guests'
    | 'personDocuments'
    | 'timelines'
    | 'listenings'
    | 'speakers'
    | 'reader'
    | 'searchIndexes'
    | 'tones'
    | 'skills'
    | 'topics'
    | 'aboutYou'
    | 'calendar'
    | 'onboardings'
    | 'preparations'
    | 'identity'
    | 'connectors'
    | 'correspondence'
    | 'insights'
    | 'model'
  > {
  /** Knows in which sessions the user wants quick answers. */
  readonly efforts: Pick<ListeningEfforts, 'isQuick'>;
}

/** A message of the user, as all that answers it needs it. */
export interface Request {
  readonly question: Question;
  readonly account: number;
  /** The user's own words. */
  readonly text: string;
  /** What the message holds of somebody else's, such as a mail. */
  readonly pasted?: Pasted | undefined;
  /** What the words ask for. */
  readonly wanted: Wanted;
  /** The question that a short follow-up goes on with, or nothing. */
  readonly earlier: string;
  /** What that one asked for. */
  readonly continued?: Wanted;
  /** When the message was written, in seconds. */
  readonly now: number;
  readonly timeZone: string;
  /** The user wants answers of few words. */
  readonly isShort: boolean;
}

/** What searches look for. */
export interface Inquiry extends Pick<Request, 'account' | 'text' | 'now' | 'timeZone'> {
  readonly words: readonly string[];
  /** The chat in which it is asked, which findings call "this chat". 0 where there is none. */
  readonly chat: number;
  /** The message that asks, which is no finding itself. */
  readonly message?: string;
  /** Files that are looked through in place of all others. */
  readonly files?: readonly string[] | undefined;
  /** How much each search finds at most, where the usual is too little. */
  readonly limit?: number;
  /** Only what is still to be done, and what belongs to the chat in which it is asked. */
  readonly isQuick?: boolean;
  /** Only what is from then or later, in seconds. */
  readonly since?: number;
}

/** Something of the user's that may answer a question. */
export interface Finding {
  readonly text: string;
  /** What the text is about, where something else says it, such as a heading. */
  readonly subject?: string;
  /** Where it stands and from when it is, as Markdown. */
  readonly source: string;
  readonly createdAt: number;
  /** What holds it, such as "session/12". It can be read whole by this name. */
  readonly record: string;
  /** Connected apps have told some of it, so it is for nobody but the user. */
  readonly isOfApps?: boolean;
  /** What a passage begins with that names all of it: "Hotels." */
  readonly headed?: string;
  /** Who said it. */
  readonly speaker?: string;
  /** What was said in reply to it. */
  readonly replies?: readonly Remark[];
  /** What was said next, in which an answer may stand. */
  readonly after?: readonly Remark[];
  /** What stands before it and tells what it is about, the nearest first. */
  readonly before?: readonly string[];
  /** The chat of the session in which it was said, and how far on, from 0 to 1. */
  readonly session?: number;
  readonly place?: number;
  /** It takes back something that was said before. */
  readonly isCorrection?: boolean;
  /** The user has told it: what they told later holds. */
  readonly isTold?: boolean;
  /** It is of the kind that the question asks for. */
  readonly isAsked?: boolean;
  /** It is due on the day that the question names. */
  readonly isDue?: boolean;
  /** The file that holds it. */
  readonly file?: NamedFile;
  /** The to-do that it is. */
  readonly todo?: Pick<Todo, 'id_str'>;
}

/** Finds one kind of the user's data. */
export interface Search {
  readonly name: string;
  /** What it looks through, as a sentence names it: "your messages". */
  readonly place: string;
  find(inquiry: Inquiry, sources: Sources): readonly Finding[];
}

/** All that is looked through for an answer, in this order. */
export const SEARCHES: readonly Search[] = [
  searchMessages,
  searchRecaps,
  searchMeetings,
  searchCaptures,
  searchFiles,
  searchTodos,
  searchAboutYou,
  searchPeople,
];

/** What an account has to look through. */
export const searchesFor = (
  account: number,
  { calendar, correspondence, insights }: Pick<Sources, 'calendar' | 'correspondence' | 'insights'>,
): readonly Search[] => [
  ...SEARCHES,
  ...(insights.has(account) ? [searchInsights] : []),
  ...(calendar.isConnected(account) ? [searchCalendar] : []),
  ...(correspondence.isThere(account) ? [searchCorrespondence] : []),
];

const quick = (search: Search, place: string): Search => ({
  ...search,
  place,
  find: (inquiry, sources) => search.find({ ...inquiry, isQuick: true }, sources),
});

/** What is looked through for a quick answer in a session. */
export const QUICK_SEARCHES: readonly Search[] = [
  quick(searchMessages, 'this chat'),
  quick(searchMeetings, 'this session'),
  quick(searchCaptures, 'its captures'),
  quick(searchTodos, 'your open to-dos'),
];
