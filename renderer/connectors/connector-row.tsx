import Check from 'lucide-react/icons/check';
import ChevronRight from 'lucide-react/icons/chevron-right';
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { i18n } from '../../common/i18n/i18n.ts';
import { useKeptFocus } from '../listening/kept-focus.ts';
import { Button } from '../ui/controls/button.tsx';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { Spinner } from '../ui/controls/spinner.tsx';
import { Tag } from '../ui/controls/tag.tsx';
import type { ConnectorApiKeyDrafts } from './api-key-drafts.ts';
import { ApiKeyForm, CONNECTION_ACTION } from './api-key-form.tsx';
import styles from './app-row.module.css';
import { AppRow, ConnectorLogo } from './app-row.tsx';
import { type ConnectorView, connectorLabel, isConnected } from './connectors.ts';
import type { ConnectorControls } from './use-connector-controls.ts';

export interface ConnectorRowProps {
  connector: ConnectorView;
  controls: ConnectorControls;
  apiKeyDrafts: ConnectorApiKeyDrafts;
  /** "page": a row that the page is about. "details": the head of the app's details. */
  size?: 'list' | 'page' | 'details';
  /** Something else is going on. */
  locked?: boolean;
  readOnly?: boolean;
  /** Opens the details of the app with that name. */
  onOpen?: ((name: string) => void) | undefined;
}

/** An app that can be connected, with all that this takes. */
export const ConnectorRow = memo(function ConnectorRow(props: ConnectorRowProps) {
  const { connector, controls, apiKeyDrafts, size = 'list', locked = false, readOnly = false, onOpen } = props;
  const { t } = useTranslation();
  const { name, status, description, account_email } = connector;
  const { busyName, authorizingName } = controls;
  const isOn = isConnected(connector);
  const isOtherRunning = [busyName, authorizingName].some((running) => running !== null && running !== name);
  const hasForm = apiKeyDrafts.openName === name && !isOn && !readOnly;
  // The form sees to its focus itself.
  const focus = useKeptFocus<HTMLLIElement>(hasForm ? 'form' : `${busyName}:${authorizingName}:${status}`);
  const discard = () => apiKeyDrafts.onClose(name, { discardDraft: true });
  // On the page itself, the button says so.
  const isAuthorizingShown = authorizingName === name && !isOn && size !== 'page';
  const badge = isAuthorizingShown
    ? ({ text: t('settings.connectors.authorizing'), tone: 'warning' } as const)
    : exceptionalStatus(connector);
  return (
    <AppRow
      {...(focus as object)}
      as={size === 'details' ? 'div' : 'li'}
      name={name}
      label={connectorLabel(connector)}
      badge={badge && <Tag tone={badge.tone}>{badge.text}</Tag>}
      description={(isOn && account_email) || description || t('settings.connectors.fallback')}
      logo={<ConnectorLogo connector={connector} />}
      onOpen={onOpen && (() => onOpen(name))}
      footer={
        hasForm && (
          <ApiKeyForm
            connector={connector}
            controls={controls}
            busy={busyName === name}
            locked={locked || isOtherRunning}
            draft={apiKeyDrafts.values[name] ?? ''}
            onChange={(apiKey) => apiKeyDrafts.onChange(name, apiKey)}
            onClose={discard}
            onConnected={discard}
          />
        )
      }
    >
      <ConnectorAction {...props} size={size} isLocked={locked || isOtherRunning || hasForm} />
    </AppRow>
  );
});

/** What needs the user; nothing while all is well. */
export function exceptionalStatus({ status }: Pick<ConnectorView, 'status'>) {
  const word = status.toLowerCase();
  if (/expired|reauth/.test(word)) return { text: i18n.t('settings.connectors.status.expired'), tone: 'warning' } as const;
  if (/error|failed/.test(word)) return { text: i18n.t('settings.connectors.status.error'), tone: 'danger' } as const;
  return undefined;
}

function ConnectorAction({
  connector,
  controls,
  apiKeyDrafts,
  size,
  isLocked,
  readOnly = false,
  onOpen,
}: ConnectorRowProps & { size: NonNullable<ConnectorRowProps['size']>; isLocked: boolean }) {
  const { t } = useTranslation();
  const { name } = connector;
  const { busyName, authorizingName, onStartAuthorization, onCancelAuthorization, onDisconnect } = controls;
  const isBusy = busyName === name && !readOnly;
  const button = (text: string) => ({
    ...(size === 'page' ? ({ size: 'field', shape: 'pill' } as const) : ({ size: 'compact' } as const)),
    className: styles.action,
    'aria-label': `${text} — ${connectorLabel(connector)}`,
    'data-action': CONNECTION_ACTION,
  });

  if (isConnected(connector)) {
    if (size !== 'details')
      return <ConnectedMark connector={connector} isChecked={size === 'page'} onOpen={readOnly ? undefined : onOpen} />;
    const label = t('settings.connectors.disconnect');
    return (
      onDisconnect && (
        <Button {...button(label)} tone="danger" pending={isBusy} disabled={isLocked} onClick={() => void onDisconnect(connector)}>
          {label}
        </Button>
      )
    );
  }

  if (authorizingName === name && !readOnly) {
    const cancel = t('common.cancel');
    return (
      <Button {...button(cancel)} onClick={onCancelAuthorization}>
        {size === 'page' ? (
          <>
            <span className={styles.waiting}>
              <Spinner size={14} label={t('settings.connectors.authorizing')} />
            </span>
            <span className={styles.cancel}>{cancel}</span>
          </>
        ) : (
          cancel
        )}
      </Button>
    );
  }

  const connect = async () => {
    if ((await onStartAuthorization?.(connector)) === 'api-key-required') apiKeyDrafts.onOpen(name);
  };
  const label = t('settings.connectors.connect');
  return (
    <Button
      {...button(label)}
      variant={size === 'list' ? 'ghost' : 'primary'}
      pending={isBusy}
      disabled={isLocked || readOnly || !onStartAuthorization}
      onClick={() => void connect()}
    >
      {label}
    </Button>
  );
}

interface ConnectedMarkProps {
  connector: Pick<ConnectorView, 'name' | 'display_name'>;
  isChecked?: boolean;
  onOpen?: ((name: string) => void) | undefined;
}

/** All is well: a quiet word, which leads to the app's details where there are any. */
export function ConnectedMark({ connector, isChecked = false, onOpen }: ConnectedMarkProps) {
  const { t } = useTranslation();
  const text = t('chat.card.connector.connected');
  const content = (
    <>
      {isChecked && <Check className={styles.check} size={14} strokeWidth={2.25} aria-hidden />}
      {text}
      {onOpen && <ChevronRight {...iconStroke(14)} aria-hidden />}
    </>
  );
  if (!onOpen) return <span className={styles.connected}>{content}</span>;
  return (
    <button
      type="button"
      className={styles.connected}
      aria-label={`${text} — ${connectorLabel(connector)}`}
      data-action={CONNECTION_ACTION}
      onClick={() => onOpen(connector.name)}
    >
      {content}
    </button>
  );
}
