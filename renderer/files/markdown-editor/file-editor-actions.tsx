import Check from 'lucide-react/icons/check';
import Redo2 from 'lucide-react/icons/redo-2';
import Undo2 from 'lucide-react/icons/undo-2';
import X from 'lucide-react/icons/x';
import type { MouseEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../ui/controls/button.tsx';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Tooltip } from '../../ui/controls/tooltip.tsx';
import type { EditorProgress } from './editor-handle.ts';
import styles from './file-editor-actions.module.css';

export interface FileEditorActionsProps {
  /** "loading" and "error" have nothing to save yet. */
  status: 'loading' | 'ready' | 'saving' | 'error' | 'closed';
  history?: Pick<EditorProgress, 'canUndo' | 'canRedo'> & { readonly onUndo: () => void; readonly onRedo: () => void };
  onCancel?: () => void;
  onSave?: () => void;
}

/** Whoever takes back a step with the mouse goes on writing. */
const keepCaret = (event: MouseEvent) => event.preventDefault();

/** The buttons of an editor, in the title bar of its page. */
export function FileEditorActions({ status, history, onCancel, onSave }: FileEditorActionsProps) {
  const { t } = useTranslation();
  if (status === 'closed') return null;
  const isSaving = status === 'saving';
  const canEdit = status === 'ready';
  const steps = [
    { label: t('common.undo'), Icon: Undo2, disabled: !canEdit || !history?.canUndo, onClick: history?.onUndo },
    { label: t('common.redo'), Icon: Redo2, disabled: !canEdit || !history?.canRedo, onClick: history?.onRedo },
  ];
  return (
    <div className={styles.bar} data-file-editor-bar="true">
      {steps.map(({ label, Icon, ...button }) => (
        <IconButton
          key={label}
          label={label}
          variant="ghost"
          size="sm"
          className="zelu-tooltip"
          data-toolbar="true"
          onMouseDown={keepCaret}
          {...button}
        >
          <Icon {...iconStroke(16)} aria-hidden />
          {/* They come where "Edit" was pressed, with nothing to take back yet: the hint would pop up unasked. */}
          {!button.disabled && <Tooltip label={label} />}
        </IconButton>
      ))}
      {onCancel && (
        <Button size="compact" appearance="bare" disabled={isSaving} onClick={onCancel}>
          <X {...iconStroke(14)} aria-hidden />
          {t('common.cancel')}
        </Button>
      )}
      {onSave && (canEdit || isSaving) && (
        <Button size="compact" variant="primary" pending={isSaving} onClick={onSave}>
          <Check {...iconStroke(14)} aria-hidden />
          {t('common.save')}
        </Button>
      )}
    </div>
  );
}
