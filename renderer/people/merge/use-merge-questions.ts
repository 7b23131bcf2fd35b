import { useMemo, useRef, useState } from 'react';
import { i18n } from '../../../common/i18n/i18n.ts';
import { createLogger } from '../../../common/logger.ts';
import type { ZeluApiError } from '../../../common/server/errors.ts';
import { captureRendererException } from '../../analytics/analytics.ts';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import { currentUser } from '../../store.ts';
import { notify } from '../../ui/notices/notify.ts';
import { refreshPeople } from '../documents/people-actions.ts';
import { isPersonGone } from '../documents/person-document.ts';
import { usePeopleListQuery } from '../documents/use-people.ts';
import { ask, begin, countRemaining, fail, finish, type MergeAnswers, NO_ANSWERS, waitingQuestions } from './merge-answers.ts';
import {
  answerPeopleMergeQuestion,
  type PeopleMergeCardPerson,
  type PeopleMergeQuestion,
  type PeopleMergeQuestionView,
  peopleQuestionsQuery,
  questionView,
  readPeopleQuestions,
} from './merge-questions.ts';

const logger = createLogger('people-merge-questions');

export interface PeopleMergeEntry {
  /** How many pairs are left. */
  readonly count: number;
  readonly faces: readonly Pick<PeopleMergeCardPerson, 'id' | 'name'>[];
  readonly onOpen: () => void;
}

export interface PeopleMergeQuestions {
  /** Null when nothing is asked. */
  readonly entry: PeopleMergeEntry | null;
  readonly open: boolean;
  /** The first one is asked. */
  readonly questions: readonly PeopleMergeQuestionView[];
  /** How many there were when the dialog was opened. */
  readonly total: number;
  /** Saves an answer. Answers whether that succeeded. */
  readonly answer: (view: PeopleMergeQuestionView, same: boolean) => Promise<boolean>;
  /** The dialog moves on. */
  readonly answered: (view: PeopleMergeQuestionView) => void;
  readonly close: () => void;
}

async function save(question: PeopleMergeQuestion, same: boolean, name: string): Promise<boolean> {
  const isCurrent = currentUser();
  try {
    await answerPeopleMergeQuestion(question, same, name);
    logger.info(`merge question answered kind=${question.kind} same=${same}`);
  } catch (failure) {
    // Nobody is left to ask about.
    if (isPersonGone(failure)) return true;
    logger.warn(`merge question answer failed status=${(failure as Partial<ZeluApiError> | null)?.status}`);
    if (!isCurrent()) return false;
    captureRendererException(failure, { error_origin: 'people-merge-question' });
    notify.error(i18n.t('memory.people.confirm.failed'), { id: 'people-merge-question' });
    return false;
  }
  return true;
}

export function usePeopleMergeQuestions(enabled: boolean): PeopleMergeQuestions {
  const options = zeluQueryOptions({ enabled, cacheSettings: { revalidateOnFocus: true } });
  const { data: list } = useZeluQuery(peopleQuestionsQuery, options);
  const listed = usePeopleListQuery(enabled).data?.people;
  const [answers, setAnswers] = useState<MergeAnswers>(NO_ANSWERS);
  const [isOpen, setOpen] = useState(false);
  const [total, setTotal] = useState(0);
  const saves = useRef(new Map<string, Promise<boolean>>());

  const waiting = useMemo(() => waitingQuestions(list, answers), [list, answers]);
  const questions = useMemo(() => {
    const people = new Map(listed?.map((person) => [person.id, person]));
    return waiting.map((question) => questionView(question, people));
  }, [waiting, listed]);
  const remaining = countRemaining(list, answers, waiting.length);
  const [first] = waiting;
  // Whoever is asked about stays, whatever the next reading brings.
  if (isOpen && first && answers.asked?.id !== first.id) setAnswers(ask(answers, first));

  const faces = new Map(questions.flatMap(({ upper, lower }) => [upper, lower]).map(({ id, name }) => [id, { id, name }]));
  const open = () => {
    setTotal(remaining);
    setOpen(true);
  };
  const close = () => {
    setOpen(false);
    setAnswers((state) => ask(state, undefined));
  };
  return {
    entry: first ? { count: remaining, faces: [...faces.values()], onOpen: open } : null,
    open: isOpen && first !== undefined,
    questions,
    total,
    answer(view, same) {
      const question = waiting.find(({ id }) => id === view.id);
      if (!question) return Promise.resolve(true);
      setAnswers((state) => begin(state, view.id));
      const saving = save(question, same, view.upper.name).then((isSaved) => {
        if (!isSaved) setAnswers((state) => fail(state, view.id));
        return isSaved;
      });
      saves.current.set(view.id, saving);
      return saving;
    },
    answered(view) {
      setAnswers((state) => finish(state, view.id));
      if (waiting.length <= 1 && !answers.unsaved.has(view.id)) close();
      const question = waiting.find(({ id }) => id === view.id);
      const people = question?.kind === 'merge' ? question.personIds : [];
      // Only then the lists show it.
      void saves.current.get(view.id)?.then(() => Promise.allSettled([readPeopleQuestions(), refreshPeople(...people)]));
    },
    close,
  };
}
