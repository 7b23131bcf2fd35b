import { type FormEvent, useLayoutEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../ui/controls/button.tsx';
import { Input } from '../ui/controls/field.tsx';
import { isComposing } from '../ui/input-method.ts';
import { moveFocus } from '../ui/move-focus.ts';
import { notify } from '../ui/notices/notify.ts';
import styles from './app-row.module.css';
import { connectorLabel } from './connectors.ts';
import type { ConnectableApp, ConnectorControls } from './use-connector-controls.ts';

/** Marks what has the focus in turn while an app is being connected. */
export const CONNECTION_ACTION = 'connection';

export interface ApiKeyFormProps {
  connector: ConnectableApp;
  controls: Pick<ConnectorControls, 'onConnectApiKey'>;
  /** The key is being tried. */
  busy: boolean;
  /** Another app is being connected. */
  locked: boolean;
  /** As it is typed, with its blanks. */
  draft: string;
  onChange: (apiKey: string) => void;
  onClose: () => void;
  onConnected: () => void;
}

/** Asks for the key that connects an app. One that is refused stays, to be corrected. */
export function ApiKeyForm({ connector, controls, busy, locked, draft, onChange, onClose, onConnected }: ApiKeyFormProps) {
  const { t } = useTranslation();
  const field = useRef<HTMLInputElement>(null);
  // A field that is disabled loses the focus, which is due back to it unless the user has gone elsewhere.
  const hasOpened = useRef(false);
  useLayoutEffect(() => {
    const isElsewhere = ![document.body, field.current].includes(document.activeElement as HTMLInputElement);
    if (busy || (hasOpened.current && isElsewhere)) return;
    hasOpened.current = true;
    moveFocus(field.current);
  }, [busy]);
  const isIdle = !busy && !locked;
  const isReady = isIdle && draft.trim() !== '';

  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault();
    if (!isReady || !controls.onConnectApiKey) return;
    try {
      if (await controls.onConnectApiKey(connector, draft.trim())) onConnected();
    } catch {
      notify.error(t('settings.connectors.connectFailed', { name: connectorLabel(connector) }));
    }
  }

  return (
    <form className={styles.form} onSubmit={(event) => void submit(event)}>
      <Input
        ref={field}
        type="password"
        autoComplete="off"
        aria-label={t('settings.connectors.apiKeyLabel')}
        placeholder={t('settings.connectors.apiKeyPlaceholder')}
        disabled={busy}
        value={draft}
        data-keeps-escape
        data-action={CONNECTION_ACTION}
        onChange={({ target }) => onChange(target.value)}
        onKeyDown={(event) => {
          if (event.key !== 'Escape' || isComposing(event.nativeEvent) || !isIdle) return;
          event.preventDefault();
          onClose();
        }}
      />
      <Button type="submit" size="field" variant="primary" disabled={!isReady} pending={busy}>
        {t('settings.connectors.connect')}
      </Button>
      <Button size="field" disabled={!isIdle} onClick={onClose}>
        {t('common.cancel')}
      </Button>
    </form>
  );
}
