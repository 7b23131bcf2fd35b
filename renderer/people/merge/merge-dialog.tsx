import Check from 'lucide-react/icons/check';
import X from 'lucide-react/icons/x';
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../ui/controls/button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { DialogChrome } from '../../ui/dialogs/dialog-chrome.tsx';
import { useLatest } from '../../use-latest.ts';
import { playAnswer, playPairEnter, playPairExit, playResize, takeBack } from './choreography.ts';
import { DealtLayouts } from './layouts.ts';
import styles from './merge-dialog.module.css';
import { Pair } from './merge-pair.tsx';
import type { PeopleMergeCardPerson, PeopleMergeQuestionView } from './merge-questions.ts';

export interface PeopleMergeDialogProps {
  open: boolean;
  /** Those that wait. The first one is asked. */
  questions: readonly PeopleMergeQuestionView[];
  /** How many there were at the opening. */
  total: number;
  /** Nobody waits until it is saved. */
  onAnswer: (question: PeopleMergeQuestionView, same: boolean) => void;
  /** The cards have shown the answer: the next question may come. */
  onAnswered: (question: PeopleMergeQuestionView) => void;
  onOpenPerson: (person: PeopleMergeCardPerson) => void;
  onClose: () => void;
}

interface Answered {
  readonly question: PeopleMergeQuestionView;
  readonly same: boolean;
}

/** Asks of one pair of people after the other whether they are the same. */
export function PeopleMergeDialog({ open, questions, total, onAnswer, onAnswered, onOpenPerson, onClose }: PeopleMergeDialogProps) {
  const { t } = useTranslation();
  const [lastAsked, setLastAsked] = useState<PeopleMergeQuestionView>();
  const [waiting] = questions;
  // A dialog that closes keeps what it has shown.
  if (waiting && waiting !== lastAsked) setLastAsked(waiting);
  const asked = waiting ?? lastAsked;
  const [layouts] = useState(() => new DealtLayouts());

  const pairs = useRef(new Map<string, HTMLDivElement>());
  const pairOf = (id: string | undefined) => pairs.current.get(id ?? '') ?? null;
  const [busy, setBusy] = useState(false);
  /** The answered pair, from the moment on in which its cards have moved until the next one takes an answer. */
  const [answered, setAnswered] = useState<Answered>();
  /** Each answer and each closing has a number: what an earlier one has begun changes nothing any more. */
  const turn = useRef(0);
  const isLocked = useRef(false);
  const unlock = () => {
    isLocked.current = false;
    setBusy(false);
    setAnswered(undefined);
  };
  const finish = useLatest(onAnswered);

  const answer = async (same: boolean) => {
    if (isLocked.current || !waiting) return;
    isLocked.current = true;
    const own = ++turn.current;
    setBusy(true);
    onAnswer(waiting, same);
    await playAnswer(pairOf(waiting.id), same);
    if (turn.current === own) setAnswered({ question: waiting, same });
    finish.current(waiting);
  };

  const handOver = useEffectEvent(({ question, same }: Answered) => {
    const own = turn.current;
    const before = pairOf(question.id);
    if (waiting && waiting.id !== question.id) {
      const moves = [playPairExit(before, same), playPairEnter(pairOf(waiting.id), same)];
      void Promise.all(moves).then(() => turn.current === own && unlock());
      return;
    }
    // The answer couldn't be saved, and the same pair is asked again.
    if (waiting) takeBack(before);
    unlock();
  });
  // Before anything is drawn: the next pair would flash up in its place, and rise only then.
  useLayoutEffect(() => {
    if (answered) handOver(answered);
  }, [answered]);

  const reset = useEffectEvent(() => {
    turn.current++;
    unlock();
  });
  useEffect(() => {
    if (!open) reset();
  }, [open]);

  const stage = useRef<HTMLDivElement>(null);
  const reason = useRef<HTMLDivElement>(null);
  const measured = useRef<{ id: string; heights: readonly number[] }>(undefined);
  useLayoutEffect(() => {
    if (!asked) return;
    const blocks = [stage.current, reason.current];
    const heights = blocks.map((block) => block?.offsetHeight ?? 0);
    const last = measured.current;
    measured.current = { id: asked.id, heights };
    if (!last || last.id === asked.id || !open) return;
    for (const [at, block] of blocks.entries()) playResize(block, last.heights[at] ?? 0, heights[at] ?? 0);
  });

  if (!asked) return null;
  const count = Math.max(total, questions.length, 1);
  const position = Math.min(count, count - Math.max(questions.length, 1) + 1);
  const leaving = answered && answered.question.id !== asked.id ? answered.question : undefined;
  return (
    <DialogChrome
      open={open}
      onClose={onClose}
      title={t('memory.people.confirm.title')}
      size="sm"
      showClose
      className={styles.panel}
      aria-describedby={undefined}
      onOpenAutoFocus={(event) => {
        // The first card would take a key that is meant for nobody.
        event.preventDefault();
        (event.currentTarget as HTMLElement).focus();
      }}
      footer={
        <>
          <Button fullWidth shape="pill" size="lg" aria-disabled={busy} onClick={() => void answer(false)}>
            <X {...iconStroke(16)} aria-hidden className={styles.no} />
            {t('memory.people.confirm.different')}
          </Button>
          <Button fullWidth shape="pill" size="lg" aria-disabled={busy} onClick={() => void answer(true)}>
            <Check {...iconStroke(16)} aria-hidden className={styles.yes} />
            {t('memory.people.confirm.same')}
          </Button>
        </>
      }
    >
      {count > 1 && (
        <span className={styles.progress}>
          {position} / {count}
        </span>
      )}
      <div ref={stage} className={styles.stage} data-busy={busy || undefined}>
        {[...(leaving ? [leaving] : []), asked].map((question) => (
          <Pair
            key={question.id}
            question={question}
            layout={layouts.of(question.id)}
            leaving={question === leaving}
            pairRef={(pair) => {
              if (pair) pairs.current.set(question.id, pair);
              else pairs.current.delete(question.id);
            }}
            onOpenPerson={busy ? undefined : onOpenPerson}
          />
        ))}
      </div>
      <div ref={reason} className={styles.reason}>
        <small>{t('memory.people.confirm.reasonLabel')}</small>
        <p key={asked.id}>{asked.reason}</p>
      </div>
    </DialogChrome>
  );
}
