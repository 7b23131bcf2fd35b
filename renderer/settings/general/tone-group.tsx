import { useId, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../ui/controls/button.tsx';
import { Textarea } from '../../ui/controls/field.tsx';
import { moveFocus } from '../../ui/move-focus.ts';
import { ControlGroup } from '../rows.tsx';
import styles from './tone-group.module.css';
import type { ToneControls } from './use-settings-tone.ts';

/** How Zelu is to speak, in the user's words. */
export function ToneGroup({ tone }: { tone: ToneControls }) {
  const { t } = useTranslation();
  const id = useId();
  const field = useRef<HTMLTextAreaElement>(null);
  const { draft, dirty, loading, saving, loadFailed, error, onChange, onSave, onDiscard, onRetry } = tone;
  /** The pressed button goes once it has done its work. */
  const returning = (act: () => void) => () => {
    moveFocus(field.current);
    act();
  };
  return (
    <ControlGroup title={t('settings.tone')}>
      <div className={styles.tone} aria-busy={loading || saving || undefined}>
        <Textarea
          ref={field}
          fixedHeight="long"
          className={styles.text}
          aria-label={t('settings.tone')}
          aria-describedby={id}
          aria-invalid={error !== undefined || undefined}
          placeholder={t(loading ? 'common.loading' : 'settings.tone.placeholder')}
          disabled={loading || saving || loadFailed}
          value={draft}
          onChange={({ target }) => onChange(target.value)}
        />
        {error && (
          <p role="alert" className={styles.error}>
            {error}
          </p>
        )}
        <p id={id} className={styles.description}>
          {t('settings.tone.description')}
        </p>
        {loadFailed && (
          <div className={styles.actions}>
            <Button size="field" onClick={onRetry}>
              {t('settings.tone.retry')}
            </Button>
          </div>
        )}
        {!loadFailed && dirty && (
          <div className={styles.actions}>
            <Button variant="primary" size="field" pending={saving} disabled={loading} onClick={returning(onSave)}>
              {t('settings.tone.save')}
            </Button>
            <Button appearance="bare" size="field" disabled={saving || loading} onClick={returning(onDiscard)}>
              {t('settings.tone.discard')}
            </Button>
          </div>
        )}
      </div>
    </ControlGroup>
  );
}
