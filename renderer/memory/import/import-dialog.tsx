import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../ui/controls/button.tsx';
import { DialogChrome, type DialogChromeProps } from '../../ui/dialogs/dialog-chrome.tsx';
import { AgentSteps, ProgressFooter } from './agent-steps.tsx';
import styles from './import-dialog.module.css';
import type { MemoryImportStep, PasteStep } from './import-step.ts';
import { PasteSteps } from './paste-steps.tsx';
import { SourceList } from './source-list.tsx';
import { useEaseHeight } from './use-ease-height.ts';

export interface MemoryImportDialogProps extends Pick<DialogChromeProps, 'open' | 'onClose' | 'onCloseAutoFocus'> {
  step: MemoryImportStep;
  importRunning?: boolean;
}

/** What is on the card, as far as its height depends on it. */
export function layoutKey(step: MemoryImportStep): string {
  const prompt = step.kind !== 'sources' && step.prompt ? 'ready' : 'preparing';
  switch (step.kind) {
    case 'sources':
      return `sources:${step.sources?.length ?? 'finding'}`;
    case 'agent':
      return `agent:${step.progress?.kind ?? prompt}`;
    case 'paste':
      return `paste:${step.error === undefined ? 'form' : 'error'}:${prompt}`;
  }
}

export function MemoryImportDialog({ open, onClose, onCloseAutoFocus, step, importRunning = false }: MemoryImportDialogProps) {
  const { t } = useTranslation();
  const [card, setCard] = useState<HTMLElement | null>(null);
  useEaseHeight(card, open ? layoutKey(step) : undefined);
  return (
    <DialogChrome
      ref={setCard}
      open={open}
      onClose={onClose}
      onCloseAutoFocus={onCloseAutoFocus}
      showClose
      closeHint={importRunning ? t('memory.import.closeHint') : undefined}
      busy={step.kind !== 'sources' && step.busy}
      className={styles.card}
      {...frameOf()}
    >
      {bodyOf()}
    </DialogChrome>
  );

  function frameOf(): Pick<DialogChromeProps, 'title' | 'description' | 'footer'> {
    switch (step.kind) {
      case 'sources':
        return { title: t('memory.import.title'), description: t('memory.import.description') };
      case 'agent':
        return {
          title: t('memory.import.from', { source: step.agent }),
          footer: step.progress && <ProgressFooter step={step} progress={step.progress} onClose={onClose} />,
        };
      case 'paste':
        return { title: t('memory.import.pasteTitle'), footer: <PasteFooter step={step} onClose={onClose} /> };
    }
  }

  function bodyOf() {
    switch (step.kind) {
      case 'sources':
        return <SourceList key="sources" sources={step.sources} />;
      case 'agent':
        return <AgentSteps key="agent" step={step} />;
      case 'paste':
        return <PasteSteps key="paste" step={step} />;
    }
  }
}

function PasteFooter({ step, onClose }: { step: PasteStep; onClose: () => void }) {
  const { t } = useTranslation();
  const { prompt, content, error, busy, onImport } = step;
  return (
    <>
      <Button disabled={busy} onClick={onClose}>
        {t('common.cancel')}
      </Button>
      <Button variant="neutral" pending={busy} disabled={!prompt || !content.trim() || error !== undefined} onClick={onImport}>
        {t('memory.import.action')}
      </Button>
    </>
  );
}
