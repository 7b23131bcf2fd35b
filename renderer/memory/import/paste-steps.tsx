import { useId } from 'react';
import { useTranslation } from 'react-i18next';
import { Textarea } from '../../ui/controls/field.tsx';
import { CopyButton } from './copy-button.tsx';
import styles from './import-dialog.module.css';
import type { PasteStep } from './import-step.ts';
import { Steps } from './numbered-steps.tsx';
import { PromptWell } from './prompt-well.tsx';

/** How the user asks another AI, and where its reply goes. */
export function PasteSteps({ step }: { step: PasteStep }) {
  const { t } = useTranslation();
  const labelId = useId();
  const errorId = useId();
  const { prompt, promptError, content, error, busy, onContentChange, onCopy, onRetry } = step;
  const copying = (
    <PromptWell
      height="paste"
      prompt={prompt}
      failed={promptError}
      failureText={t('memory.import.prepareFailedServer')}
      onRetry={onRetry}
      overlay={<CopyButton label={t('memory.import.copy')} onCopy={onCopy} />}
    />
  );
  const pasting = (
    <>
      <Textarea
        fixedHeight="long"
        placeholder={t('memory.import.pastePlaceholder')}
        value={content}
        disabled={busy}
        tone={error ? 'error' : 'default'}
        aria-labelledby={labelId}
        aria-invalid={error ? true : undefined}
        aria-describedby={error ? errorId : undefined}
        onChange={({ target }) => onContentChange(target.value)}
      />
      {error && (
        <p id={errorId} role="alert" className={styles.error}>
          {error}
        </p>
      )}
    </>
  );
  return (
    <Steps
      items={[
        { id: 'copy', label: t('memory.import.copyStep'), state: 'todo', content: copying },
        { id: 'paste', label: <span id={labelId}>{t('memory.import.pasteStep')}</span>, state: 'todo', content: pasting },
      ]}
    />
  );
}
