import Files from 'lucide-react/icons/files';
import X from 'lucide-react/icons/x';
import type { ComponentProps, Ref } from 'react';
import { useTranslation } from 'react-i18next';
import { classNames } from '../../ui/class-names.ts';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Tooltip } from '../../ui/controls/tooltip.tsx';
import styles from './toolbar-pieces.module.css';

export interface ChatOutputsButtonProps extends Omit<ComponentProps<'button'>, 'onToggle'> {
  open: boolean;
  onToggle: () => void;
}

/** Opens the panel with what a routine has made. */
export function ChatOutputsButton({ open, onToggle, className, ...attributes }: ChatOutputsButtonProps) {
  const { t } = useTranslation();
  const label = t('chat.outputs.title');
  return (
    <IconButton
      {...attributes}
      label={label}
      variant="ghost"
      size="sm"
      className={classNames('zelu-tooltip', className)}
      data-state={open ? 'open' : undefined}
      data-chat-action="artifacts"
      data-toolbar="true"
      aria-expanded={open}
      onClick={onToggle}
    >
      <Files {...iconStroke(16)} aria-hidden />
      <Tooltip label={label} topLayer />
    </IconButton>
  );
}

export interface AskZeluPanelHeaderProps {
  artifacts?: ChatOutputsButtonProps;
  artifactsRef?: Ref<HTMLButtonElement>;
  onClose?: () => void;
}

export function AskZeluPanelHeader({ artifacts, artifactsRef, onClose }: AskZeluPanelHeaderProps) {
  const { t } = useTranslation();
  return (
    <header className={styles.header} data-workspace-panel-titlebar="true">
      {artifacts && <ChatOutputsButton {...artifacts} ref={artifactsRef} />}
      {onClose && (
        <IconButton
          label={t('common.closePlain')}
          variant="ghost"
          size="sm"
          data-toolbar="true"
          data-chat-action="close-ask-panel"
          onClick={onClose}
        >
          <X {...iconStroke(16)} aria-hidden />
        </IconButton>
      )}
    </header>
  );
}
