import { useScreenActive } from '../../ui/transitions/screen-stack.tsx';
import { PeopleMergeDialog } from './merge-dialog.tsx';
import type { PeopleMergeQuestions } from './use-merge-questions.ts';

/** The dialog on the first page of the memory. It makes room for a page that was opened from it, and comes back with its own. */
export function OverviewMergeDialog({ merge, onOpenPerson }: { merge: PeopleMergeQuestions; onOpenPerson: (id: string) => void }) {
  const isActive = useScreenActive();
  const { open, questions, total, answer, answered, close } = merge;
  return (
    <PeopleMergeDialog
      open={open && isActive}
      questions={questions}
      total={total}
      onAnswer={(question, same) => void answer(question, same)}
      onAnswered={answered}
      onOpenPerson={({ id }) => onOpenPerson(id)}
      onClose={close}
    />
  );
}
