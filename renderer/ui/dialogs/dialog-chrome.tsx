import X from 'lucide-react/icons/x';
import { Dialog } from 'radix-ui';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { classNames } from '../class-names.ts';
import { IconButton, type IconButtonProps } from '../controls/icon-button.tsx';
import { iconStroke } from '../controls/icon-stroke.ts';
import { Tooltip } from '../controls/tooltip.tsx';
import { firstTabbable } from '../first-tabbable.ts';
import styles from './dialog-chrome.module.css';
import modalStyles from './modal.module.css';
import { Modal, type ModalProps } from './modal.tsx';

/** The button that closes a dialog or a page that fills the window. */
export function DialogCloseButton({ className, children, ...attributes }: IconButtonProps) {
  return (
    <IconButton variant="ghost" size="md" data-dialog-close="" {...attributes} className={classNames(styles.closeButton, className)}>
      <X {...iconStroke(18)} aria-hidden />
      {children}
    </IconButton>
  );
}

export interface DialogChromeProps extends Omit<ModalProps, 'title' | 'dismissible'> {
  title?: string;
  description?: ReactNode;
  /** Names a dialog without a visible title. */
  label?: string;
  size?: 'sm' | 'md';
  /** Without it only the owner closes the dialog. */
  dismissible?: boolean;
  /** Unless this says otherwise, a dialog has a close button when it has no footer. */
  showClose?: boolean;
  closeHint?: string;
  /** Keeps the dialog open while its work is running. */
  busy?: boolean;
  /** The buttons of the last row. */
  footer?: ReactNode;
}

/** Lets keys scroll a dialog that is there to be read, when it opens. */
export function focusBody(event: Event): void {
  event.preventDefault();
  (event.currentTarget as HTMLElement).querySelector<HTMLElement>('[data-dialog-part=body]')?.focus();
}

/** The frame of every dialog but questions. */
export function DialogChrome({
  title,
  description,
  label,
  size = 'md',
  dismissible = true,
  showClose,
  closeHint,
  busy = false,
  footer,
  children,
  onOpenAutoFocus,
  className,
  ...modal
}: DialogChromeProps) {
  const { t } = useTranslation();
  const hasClose = dismissible && (showClose ?? !footer);
  const focusFirst = (event: Event) => {
    onOpenAutoFocus?.(event);
    const panel = event.currentTarget;
    if (event.defaultPrevented || !(panel instanceof HTMLElement)) return;
    const first = firstTabbable(panel);
    // In a text field, the cursor stands at the end of the text.
    if (first instanceof HTMLTextAreaElement) first.setSelectionRange(first.value.length, first.value.length);
    // The close button must not have the focus first: a key meant for the dialog would close it.
    if (first?.hasAttribute('data-dialog-close')) {
      event.preventDefault();
      panel.focus();
    }
  };
  return (
    <Modal
      {...modal}
      dismissible={dismissible && !busy}
      className={classNames(styles.panel, className)}
      data-size={size}
      onOpenAutoFocus={focusFirst}
    >
      {title ? (
        <div className={styles.heading} data-dialog-part={description ? 'heading' : 'header'} data-beside-close={hasClose || undefined}>
          <Dialog.Title className={modalStyles.title}>{title}</Dialog.Title>
          {description && <Dialog.Description className={styles.description}>{description}</Dialog.Description>}
        </div>
      ) : (
        <Dialog.Title className={modalStyles.hiddenTitle}>{label}</Dialog.Title>
      )}
      {hasClose && (
        <Dialog.Close asChild>
          <DialogCloseButton
            label={t('common.closePlain')}
            className={classNames(styles.cornerClose, closeHint && 'zelu-tooltip')}
            data-dialog-part="close"
            disabled={busy}
          >
            {closeHint && <Tooltip label={closeHint} />}
          </DialogCloseButton>
        </Dialog.Close>
      )}
      <div className={modalStyles.body} data-dialog-part="body" tabIndex={-1}>
        {children}
      </div>
      {footer && <div className={modalStyles.actions}>{footer}</div>}
    </Modal>
  );
}
