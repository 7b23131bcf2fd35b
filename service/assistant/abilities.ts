import type { ChatMessageReference } from '../../common/services/chat/chat.ts';
import type { Reply } from '../chat/reply.ts';
import { introduce } from './answers/introduce.ts';
import { listRoutines } from './answers/list-routines.ts';
import { listThings } from './answers/list-things.ts';
import { listTodos } from './answers/list-todos.ts';
import { fileQuestion, showFile } from './answers/show-file.ts';
import { sumUp } from './answers/sum-up.ts';
import { tellAgenda } from './answers/tell-agenda.ts';
import { tellCorrespondence } from './answers/tell-correspondence.ts';
import { tellDay } from './answers/tell-day.ts';
import { tellMeetingOpen, tellMeetingTodos } from './answers/tell-meeting-todos.ts';
import { tellOpen } from './answers/tell-open.ts';
import { tellPerson, tellPromises, tellUnheard } from './answers/tell-person.ts';
import { tellTime } from './answers/tell-time.ts';
import { whoWasThere } from './answers/who-was-there.ts';
import { agreeToCreate, answerAgree, answerEarlier } from './orders/answer-agree.ts';
import { answerRemove, answerWhen, answerWhich } from './orders/answer-which.ts';
import { agreeQuestion, disagreeQuestion } from './orders/ask-first.ts';
import { changeRoutine, keepTimes } from './orders/ask-routine.ts';
import { whenQuestion } from './orders/ask-when.ts';
import type { CardQuestion } from './orders/card-questions.ts';
import { changeTodos, finishTodos, removeQuestion } from './orders/change-todos.ts';
import { collectEverything } from './orders/collect-everything.ts';
import { agreeToDelete, deleteRoutine } from './orders/delete-routine.ts';
import { editPassages } from './orders/edit-passages.ts';
import { forgetQuestion } from './orders/forget-notes.ts';
import { proposeRoutine } from './orders/propose-routine.ts';
import { refuse, tellHow } from './orders/refuse.ts';
import { removeThings } from './orders/remove-things.ts';
import { offerTodo, takeErrands, takeTodos } from './orders/take-todos.ts';
import { turnOnRoutine } from './orders/turn-on-routine.ts';
import type { Request, Sources } from './searches/searches.ts';
import type { Wanted } from './wanted.ts';

/** Does one thing that the user can ask for. */
export interface Order {
  /** Whether it is for such a request. */
  takes(wanted: Wanted, text: string, refer?: ChatMessageReference): boolean;
  /** Whether a short follow-up asks for it again, with other words. */
  readonly goesOn?: boolean;
  /** Does it and says so. Answers false when there is nothing that it could be done with. */
  carryOut(request: Request, sources: Sources, reply: Reply): Promise<boolean>;
}

/** What changes to-dos and notes. No two of them take the same request, so their order decides nothing. */
export const CHANGES: readonly Order[] = [takeTodos, takeErrands, finishTodos, changeTodos, removeThings];

/** What tells something and changes nothing. */
const TELLS: readonly Order[] = [
  tellTime,
  tellAgenda,
  tellCorrespondence,
  tellDay,
  tellMeetingTodos,
  tellMeetingOpen,
  tellOpen,
  tellPerson,
  introduce,
  tellHow,
];
const LISTS: readonly Order[] = [listRoutines, listTodos, whoWasThere, listThings, tellPromises, sumUp, tellUnheard, showFile];

/** All that can be asked for. The first one that takes a request and can do something with it does it. What none takes is looked for. */
export const ORDERS: readonly Order[] = [
  editPassages,
  answerAgree,
  answerWhich,
  answerRemove,
  agreeToDelete,
  agreeToCreate,
  answerWhen,
  answerEarlier,
  ...TELLS,
  turnOnRoutine,
  changeRoutine,
  deleteRoutine,
  proposeRoutine,
  keepTimes,
  collectEverything,
  ...CHANGES,
  offerTodo,
  ...LISTS,
  refuse,
];

/** What may also answer words that aren't the user's own. */
export const ANSWERS: readonly Order[] = [...TELLS, ...LISTS];

/** All that is asked in cards. */
export const CARD_QUESTIONS: readonly CardQuestion[] = [
  whenQuestion,
  fileQuestion,
  removeQuestion,
  forgetQuestion,
  agreeQuestion,
  disagreeQuestion,
];
