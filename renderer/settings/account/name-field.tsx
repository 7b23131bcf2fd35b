import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Input } from '../../ui/controls/field.tsx';
import { isComposing } from '../../ui/input-method.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useLatest } from '../../use-latest.ts';
import type { ProfileControls } from '../controls.ts';
import styles from './account-section.module.css';

const MAX_LENGTH = 64;

export interface NameFieldProps {
  nickname: string;
  profile: ProfileControls;
}

/** The user's name. It is saved when the field is left; what is being typed survives a change from elsewhere. */
export function NameField({ nickname, profile: { busy, onSaveNickname } }: NameFieldProps) {
  const { t } = useTranslation();
  const [draft, setDraft] = useState(nickname);
  /** The name that the field last knew as saved. */
  const [baseline, setBaseline] = useState(nickname);
  const latestNickname = useLatest(nickname);
  if (nickname !== baseline && draft === baseline) {
    setDraft(nickname);
    setBaseline(nickname);
  }

  const restore = () => {
    setDraft(latestNickname.current);
    setBaseline(latestNickname.current);
  };
  const submit = async () => {
    const name = draft.trim();
    if (!onSaveNickname) return;
    if (name === '' || name === nickname) return restore();
    setDraft(name);
    try {
      if (await onSaveNickname(name)) setBaseline(name);
      else restore();
    } catch {
      restore();
      notify.error(t('settings.profile.updateFailed'));
    }
  };

  return (
    <Input
      className={styles.name}
      aria-label={t('settings.profile.nicknameLabel')}
      aria-busy={busy === 'nickname' || undefined}
      // Escape first takes back what was typed. With nothing to take back, it closes the settings as everywhere.
      data-keeps-escape={draft !== nickname || undefined}
      maxLength={MAX_LENGTH}
      readOnly={!onSaveNickname}
      disabled={busy !== null}
      value={draft}
      onChange={({ target }) => setDraft(target.value)}
      onBlur={() => void submit()}
      onKeyDown={(event) => {
        if (isComposing(event.nativeEvent)) return;
        if (event.key !== 'Enter' && event.key !== 'Escape') return;
        event.preventDefault();
        if (event.key === 'Enter') event.currentTarget.blur();
        else restore();
      }}
    />
  );
}
