import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useStore } from '../../store.ts';
import { notify } from '../../ui/notices/notify.ts';
import { onDemand } from '../../workspace/page-state/on-demand.tsx';
import { type FeedbackDraft, supportFeedback } from './support-feedback.ts';

const FeedbackDialog = onDemand(async () => (await import('./feedback-dialog.tsx')).FeedbackDialog);

/** The dialog for feedback, over whatever is open. It is the signed-in user's, and ends with their workspace. */
export function SupportFeedbackHost() {
  const { t } = useTranslation();
  const { open, submitting } = useStore(supportFeedback);
  const [wasOpened, setOpened] = useState(open);
  if (open && !wasOpened) setOpened(true);
  useEffect(() => () => supportFeedback.reset(), []);

  const submit = async (draft: FeedbackDraft) => {
    const outcome = await supportFeedback.submit(draft);
    if (outcome === 'submitted') notify.success(t('feedback.submitted'));
    if (outcome === 'failed') notify.error(t('common.error.server'));
    return outcome === 'submitted';
  };
  return wasOpened && <FeedbackDialog open={open} submitting={submitting} onClose={() => supportFeedback.close()} onSubmit={submit} />;
}
