import { type FormEvent, useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ReleaseSnapshot } from '../../../common/release.ts';
import { Button } from '../../ui/controls/button.tsx';
import { Input } from '../../ui/controls/field.tsx';
import { SegmentedControl } from '../../ui/controls/segmented-control.tsx';
import type { ServerControls } from '../general/use-release-runtime.ts';
import { ControlGroup, ControlRow, DisabledReason, StatusValue } from '../rows.tsx';
import { serverEnvironmentLabel, serverSourceLabel } from './diagnostics-values.ts';
import { FactGrid } from './fact-grid.tsx';
import styles from './server-groups.module.css';

interface ServerGroupProps {
  release: ReleaseSnapshot;
  controls: ServerControls;
}

/** Which servers Zelu uses, and the choice of others. It shows what is saved, and never runs ahead of that. */
export function ServerGroup({ release: { server, operation }, controls }: ServerGroupProps) {
  const { t } = useTranslation();
  const { serverSwitching = false, onSetServerOverride } = controls;
  const custom = typeof server.override === 'object' ? server.override : null;
  const [isEditing, setEditing] = useState(custom !== null);
  const { apiBaseUrl } = server;
  const present = { apiBaseUrl, agentApiBaseUrl: window.zelu?.config.agentApiBaseUrl ?? apiBaseUrl };
  // They stay while the user looks at another choice.
  const [addresses, setAddresses] = useState<CustomAddresses>(custom ?? present);
  const isLocked = operation.phase !== 'idle' || !onSetServerOverride;
  const isUpdating = operation.phase !== 'idle' && operation.phase !== 'switching-server' && !server.environmentOverrideActive;
  const options = [
    { value: 'production', label: 'Production' },
    { value: 'beta', label: 'Beta' },
    { value: 'custom', label: t('settings.diagnostics.server.custom') },
  ] as const;
  const choose = (choice: (typeof options)[number]['value']) => {
    if (choice === 'custom') return setEditing(true);
    if (!custom) setEditing(false);
    onSetServerOverride?.(choice === 'beta' ? 'beta' : null);
  };
  return (
    <ControlGroup title={t('settings.diagnostics.group.server')}>
      <FactGrid
        facts={[
          { label: t('settings.diagnostics.server.effective'), value: serverEnvironmentLabel(server.environment) },
          { label: t('settings.diagnostics.server.source'), value: serverSourceLabel(server.source) },
        ]}
      />
      <ControlRow label={t('settings.diagnostics.server.label')} help={t('settings.diagnostics.server.help')}>
        <DisabledReason reason={isUpdating ? t('settings.release.result.update-in-progress') : undefined}>
          <SegmentedControl
            label={t('settings.diagnostics.server.label')}
            options={options}
            value={isEditing ? 'custom' : (server.override ?? 'production') === 'beta' ? 'beta' : 'production'}
            size="sm"
            saving={serverSwitching}
            disabled={isLocked || server.environmentOverrideActive}
            onChange={choose}
          />
        </DisabledReason>
      </ControlRow>
      {isEditing && !server.environmentOverrideActive && (
        <CustomServers
          addresses={addresses}
          present={present}
          disabled={isLocked || serverSwitching}
          onChange={setAddresses}
          onSubmit={(chosen) => onSetServerOverride?.({ type: 'custom', ...chosen })}
          onCancel={custom ? undefined : () => setEditing(false)}
        />
      )}
      {server.environmentOverrideActive && server.hasSavedOverride && (
        <ControlRow label={t('settings.diagnostics.server.clearSaved.label')} help={t('settings.diagnostics.server.clearSaved.help')}>
          <Button size="sm" disabled={isLocked} onClick={() => onSetServerOverride?.(null)}>
            {t('settings.diagnostics.server.clearSaved.button')}
          </Button>
        </ControlRow>
      )}
    </ControlGroup>
  );
}

interface CustomAddresses {
  readonly apiBaseUrl: string;
  readonly agentApiBaseUrl: string;
}

interface CustomServersProps {
  addresses: CustomAddresses;
  /** Those in force. */
  present: CustomAddresses;
  disabled: boolean;
  onChange(addresses: CustomAddresses): void;
  onSubmit(addresses: CustomAddresses): void;
  onCancel: (() => void) | undefined;
}

function CustomServers({ addresses, present, disabled, onChange, onSubmit, onCancel }: CustomServersProps) {
  const { t } = useTranslation();
  const [apiId, agentId] = [useId(), useId()];
  const { apiBaseUrl, agentApiBaseUrl } = addresses;
  const trimmed = { apiBaseUrl: apiBaseUrl.trim(), agentApiBaseUrl: agentApiBaseUrl.trim() };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    onSubmit(trimmed);
  };
  const field = { type: 'url', fieldSize: 'sm', disabled } as const;
  return (
    <form className={styles.form} noValidate onSubmit={submit}>
      <ControlRow label={t('settings.diagnostics.server.customUrls.label')} help={t('settings.diagnostics.server.customUrls.help')} />
      <label htmlFor={apiId}>{t('settings.diagnostics.field.apiBaseUrl')}</label>
      <Input
        {...field}
        id={apiId}
        value={apiBaseUrl}
        placeholder={present.apiBaseUrl}
        onChange={({ target }) => onChange({ ...addresses, apiBaseUrl: target.value })}
      />
      <label htmlFor={agentId}>{t('settings.diagnostics.field.agentApiBaseUrl')}</label>
      <Input
        {...field}
        id={agentId}
        value={agentApiBaseUrl}
        placeholder={present.agentApiBaseUrl}
        onChange={({ target }) => onChange({ ...addresses, agentApiBaseUrl: target.value })}
      />
      <div>
        {onCancel && (
          <Button size="sm" onClick={onCancel}>
            {t('common.cancel')}
          </Button>
        )}
        <Button type="submit" variant="primary" size="sm" disabled={disabled || !trimmed.apiBaseUrl || !trimmed.agentApiBaseUrl}>
          {t('settings.diagnostics.server.confirm.continue')}
        </Button>
      </div>
    </form>
  );
}

interface WebViewGroupProps {
  webView: ReleaseSnapshot['webView'];
  controls: ServerControls;
}

/** Where the web pages come from that Zelu shows in itself. */
export function SettingsWebViewDiagnostics({ webView: { baseUrl, override, environmentOverrideActive }, controls }: WebViewGroupProps) {
  const { t } = useTranslation();
  const { savingWebViewBaseUrl = false, onSetWebViewBaseUrlOverride } = controls;
  const [address, setAddress] = useState(override ?? '');
  const [saved, setSaved] = useState(override);
  if (override !== saved) {
    setSaved(override);
    setAddress(override ?? '');
  }
  const isLocked = savingWebViewBaseUrl || !onSetWebViewBaseUrlOverride;
  const submit = (event: FormEvent) => {
    event.preventDefault();
    onSetWebViewBaseUrlOverride?.(address.trim() || null);
  };
  return (
    <ControlGroup title={t('settings.diagnostics.webView.title')}>
      <ControlRow label={t('settings.diagnostics.webView.effective')}>
        <StatusValue tone="muted" text={baseUrl} selectable />
      </ControlRow>
      <form className={styles.form} noValidate onSubmit={submit}>
        <ControlRow
          label={t('settings.diagnostics.webView.baseUrl')}
          help={t(environmentOverrideActive ? 'settings.diagnostics.webView.environmentHelp' : 'settings.diagnostics.webView.help')}
        />
        <Input
          type="url"
          fieldSize="sm"
          aria-label={t('settings.diagnostics.webView.baseUrl')}
          placeholder={baseUrl}
          disabled={isLocked || environmentOverrideActive}
          value={address}
          onChange={({ target }) => setAddress(target.value)}
        />
        <div>
          <Button size="sm" disabled={isLocked || override === null} onClick={() => onSetWebViewBaseUrlOverride?.(null)}>
            {t('settings.diagnostics.webView.reset')}
          </Button>
          <Button type="submit" variant="primary" size="sm" disabled={isLocked || environmentOverrideActive}>
            {t('settings.diagnostics.webView.save')}
          </Button>
        </div>
      </form>
    </ControlGroup>
  );
}
