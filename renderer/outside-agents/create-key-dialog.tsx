import { type FormEvent, useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../ui/controls/button.tsx';
import { Input } from '../ui/controls/field.tsx';
import { SelectChips } from '../ui/controls/select-chips.tsx';
import { DialogChrome } from '../ui/dialogs/dialog-chrome.tsx';
import styles from './agents.module.css';
import type { McpKeyGrant, McpKeyLifetime } from './use-settings-mcp-keys.ts';

export const NAME_MAX_CHARS = 120;

interface CreateKeyDialogProps {
  open: boolean;
  creating: boolean;
  onCreate(name: string, lifetime: McpKeyLifetime): Promise<McpKeyGrant | null>;
  onCreated(grant: McpKeyGrant): void;
  onClose(): void;
}

const EMPTY = { name: '', lifetime: 'default', error: '' } as const;

/** Names a new key, and says how long it works. What was typed stays when the key can't be made. */
export function CreateKeyDialog({ open, creating, onCreate, onCreated, onClose }: CreateKeyDialogProps) {
  const { t } = useTranslation();
  const [formId, nameId, errorId] = [useId(), useId(), useId()];
  const [{ name, lifetime, error }, setForm] = useState<{ name: string; lifetime: McpKeyLifetime; error: string }>(EMPTY);
  const [wasOpen, setWasOpen] = useState(open);
  if (open !== wasOpen) {
    setWasOpen(open);
    if (open) setForm(EMPTY);
  }

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (creating) return;
    const trimmed = name.trim();
    const refusal =
      (trimmed === '' && t('settings.mcp.create.nameRequired')) ||
      (trimmed.length > NAME_MAX_CHARS && t('settings.mcp.create.nameTooLong', { max: NAME_MAX_CHARS }));
    setForm({ name, lifetime, error: refusal || '' });
    if (refusal) return;
    const grant = await onCreate(trimmed, lifetime);
    if (grant) onCreated(grant);
  };
  return (
    <DialogChrome
      open={open}
      onClose={onClose}
      title={t('settings.mcp.create.title')}
      description={t('settings.mcp.create.description')}
      busy={creating}
      footer={
        <>
          <Button disabled={creating} onClick={onClose}>
            {t('common.cancel')}
          </Button>
          <Button type="submit" form={formId} variant="primary" pending={creating}>
            {t('settings.mcp.create.submit')}
          </Button>
        </>
      }
    >
      <form id={formId} className={styles.form} onSubmit={(event) => void submit(event)}>
        <div className={styles.field}>
          <label htmlFor={nameId}>{t('settings.mcp.create.nameLabel')}</label>
          <Input
            id={nameId}
            autoComplete="off"
            maxLength={NAME_MAX_CHARS}
            placeholder={t('settings.mcp.create.namePlaceholder')}
            value={name}
            disabled={creating}
            tone={error ? 'error' : 'default'}
            aria-invalid={error !== '' || undefined}
            aria-describedby={error ? errorId : undefined}
            onChange={({ target }) => setForm({ name: target.value, lifetime, error: '' })}
          />
          {error && (
            <p id={errorId} role="alert" className={styles.error}>
              {error}
            </p>
          )}
        </div>
        <div className={styles.field}>
          <span>{t('settings.mcp.create.expirationLabel')}</span>
          <SelectChips
            label={t('settings.mcp.create.expirationLabel')}
            options={[
              { id: 'default', label: t('settings.mcp.create.thirtyDays') },
              { id: 'untilRevoked', label: t('settings.mcp.create.noExpiration') },
            ]}
            value={lifetime}
            disabled={creating}
            onChange={(lifetime) => setForm({ name, lifetime, error })}
          />
        </div>
      </form>
    </DialogChrome>
  );
}
