import ArrowUpRight from 'lucide-react/icons/arrow-up-right';
import { Dialog } from 'radix-ui';
import { type KeyboardEvent, type ReactNode, useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../controls/button.tsx';
import { Checkbox } from '../controls/checkbox.tsx';
import { Input, Textarea } from '../controls/field.tsx';
import { iconStroke } from '../controls/icon-stroke.ts';
import { Spinner } from '../controls/spinner.tsx';
import styles from './alert-host.module.css';
import {
  type AlertRequest,
  type ConfirmRequest,
  cancelAlert,
  dismissActiveAlert,
  getActiveAlert,
  type PromptRequest,
  subscribeAlert,
} from './alert-queue.ts';
import modalStyles from './modal.module.css';
import { Modal } from './modal.tsx';

/** Shows the questions of this window, one after the other in the same open dialog. */
export function ZeluAlertHost() {
  const active = useSyncExternalStore(subscribeAlert, getActiveAlert);
  /** Stays in the dialog while it leaves. */
  const [shown, setShown] = useState(active);
  if (active && active !== shown) setShown(active);
  /** The question whose action is running. */
  const [running, setRunning] = useState<AlertRequest | null>(null);

  const isBlocked = active !== null && (active === running || (active.kind === 'confirm' && active.autoStart === true));
  const cancel = () => {
    if (!active || isBlocked) return;
    cancelAlert(active);
    dismissActiveAlert(active.id);
  };
  return (
    <Modal
      open={active !== null}
      onClose={cancel}
      dismissible={!isBlocked}
      role="alertdialog"
      className={styles.panel}
      data-layout={shown?.kind === 'confirm' ? shown.layout : undefined}
      // A click outside doesn't close the dialog: it is no answer, and would lose what the user has typed.
      onInteractOutside={(event) => event.preventDefault()}
    >
      {shown?.kind === 'confirm' && (
        <Confirm key={shown.id} request={shown} isRunning={shown === running} onRun={() => setRunning(shown)} onCancel={cancel} />
      )}
      {shown?.kind === 'prompt' && <Prompt key={shown.id} request={shown} onCancel={cancel} />}
    </Modal>
  );
}

interface ConfirmProps {
  request: ConfirmRequest;
  isRunning: boolean;
  onRun: () => void;
  onCancel: () => void;
}

/** The framework may run effects twice, but an action runs once. */
const started = new WeakSet<AlertRequest>();

function Confirm({ request, isRunning, onRun, onCancel }: ConfirmProps) {
  const { link, option, action, autoStart } = request;
  const [checked, setChecked] = useState(option?.defaultChecked ?? false);
  const cancelButton = useRef<HTMLButtonElement>(null);

  const agree = async () => {
    if (started.has(request)) return;
    started.add(request);
    onRun();
    try {
      await action?.(checked);
      request.resolve(true);
    } catch (failure) {
      request.reject(failure);
    }
    dismissActiveAlert(request.id);
  };
  const begin = useEffectEvent(() => {
    if (autoStart) void agree();
    // The cancel button gets the focus, so that a key that was meant for the page doesn't confirm.
    else cancelButton.current?.focus();
  });
  useEffect(() => begin(), []);

  const toggle = () => {
    if (!isRunning) setChecked(!checked);
  };
  return (
    <>
      <Question request={request}>
        {link && (
          <Button appearance="bare" className={styles.link} disabled={isRunning} onClick={link.onOpen}>
            {link.label}
            <ArrowUpRight {...iconStroke(14)} aria-hidden />
          </Button>
        )}
        {option && (
          <div className={styles.option}>
            <Checkbox checked={checked} label={option.label} onToggle={toggle} />
            <span aria-hidden onClick={toggle}>
              {option.label}
            </span>
          </div>
        )}
      </Question>
      {autoStart ? (
        <div className={styles.progress} role="status" aria-live="polite">
          <Spinner size={18} />
        </div>
      ) : (
        <Answers request={request} cancelButton={cancelButton} isRunning={isRunning} onCancel={onCancel} onConfirm={agree} />
      )}
    </>
  );
}

function Prompt({ request, onCancel }: { request: PromptRequest; onCancel: () => void }) {
  const { defaultValue = '', selectDefaultValue = false, placeholder, multiline = false, password = false, required = true } = request;
  const [value, setValue] = useState(defaultValue);
  const field = useRef<HTMLInputElement & HTMLTextAreaElement>(null);
  const isMissing = required && value.trim() === '';

  useEffect(() => {
    field.current?.focus({ preventScroll: true });
    field.current?.setSelectionRange(selectDefaultValue ? 0 : defaultValue.length, defaultValue.length);
  }, [defaultValue, selectDefaultValue]);

  const submit = () => {
    if (isMissing) return;
    request.resolve(value.trim());
    dismissActiveAlert(request.id);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    // Enter during a composition only ends the composition.
    if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
    if (multiline && !event.metaKey && !event.ctrlKey) return;
    event.preventDefault();
    submit();
  };
  const attributes = {
    ref: field,
    className: styles.field,
    'aria-label': request.title,
    placeholder,
    value,
    onKeyDown,
    onChange: (event: { target: { value: string } }) => setValue(event.target.value),
  };
  return (
    <>
      <Question request={request}>
        {multiline ? <Textarea {...attributes} fixedHeight="long" /> : <Input {...attributes} type={password ? 'password' : 'text'} />}
      </Question>
      <Answers request={request} isMissing={isMissing} onCancel={onCancel} onConfirm={submit} />
    </>
  );
}

function Question({ request, children }: { request: AlertRequest; children: ReactNode }) {
  return (
    <>
      <Dialog.Title className={modalStyles.title}>{request.title}</Dialog.Title>
      <div className={modalStyles.body}>
        {request.description && (
          <Dialog.Description className={styles.description} data-text-selectable="true">
            {request.description}
          </Dialog.Description>
        )}
        {children}
      </div>
    </>
  );
}

interface AnswersProps {
  request: AlertRequest;
  cancelButton?: { current: HTMLButtonElement | null };
  isRunning?: boolean;
  /** There is nothing yet that could be confirmed. */
  isMissing?: boolean;
  onCancel: () => void;
  onConfirm: () => void;
}

function Answers({ request, cancelButton, isRunning = false, isMissing = false, onCancel, onConfirm }: AnswersProps) {
  const { t } = useTranslation();
  const isDangerous = request.kind === 'confirm' && request.tone === 'danger';
  return (
    <div className={modalStyles.actions}>
      <Button ref={cancelButton} disabled={isRunning} onClick={onCancel}>
        {request.cancelLabel ?? t('common.cancel')}
      </Button>
      <Button
        variant="primary"
        tone={isDangerous ? 'danger' : undefined}
        disabled={isMissing}
        pending={isRunning}
        data-zelu-alert-confirm="true"
        onClick={onConfirm}
      >
        {request.confirmLabel ?? t('common.ok')}
      </Button>
    </div>
  );
}
