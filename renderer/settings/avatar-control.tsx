import Upload from 'lucide-react/icons/upload';
import { useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { UserProfile } from '../../common/server/api/user.ts';
import { AVATAR_MIME_TYPES } from '../people/avatar-file.ts';
import { Avatar } from '../ui/avatars/avatar.tsx';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { Spinner } from '../ui/controls/spinner.tsx';
import { takePickedFiles } from '../ui/picked-files.ts';
import styles from './account-section.module.css';
import type { ProfileControls } from './controls.ts';

export interface AvatarControlProps {
  userInfo: UserProfile | undefined;
  profile: ProfileControls;
}

/** The user's photo, or what stands for it. A click lets them pick another one. */
export function AvatarControl({ userInfo, profile: { busy, onPickAvatar } }: AvatarControlProps) {
  const { t } = useTranslation();
  const picker = useRef<HTMLInputElement>(null);
  const { id, nickname = '', email = '', avatar } = userInfo ?? {};
  const isUploading = busy === 'avatar';
  return (
    <>
      <button
        type="button"
        className={styles.avatar}
        aria-label={t('settings.profile.changeAvatar')}
        title={onPickAvatar && t('settings.profile.changeAvatar')}
        aria-busy={isUploading || undefined}
        disabled={!onPickAvatar || busy !== null}
        onClick={() => picker.current?.click()}
      >
        <Avatar size={40} name={nickname || email} seedKey={id === undefined ? undefined : String(id)} imageUrl={avatar ?? undefined} />
        {onPickAvatar && (
          <span className={styles.overlay}>{isUploading ? <Spinner size={16} /> : <Upload {...iconStroke(16)} aria-hidden />}</span>
        )}
      </button>
      <input
        ref={picker}
        type="file"
        hidden
        accept={AVATAR_MIME_TYPES.join(',')}
        onChange={({ target }) => {
          const [file] = takePickedFiles(target);
          if (file) onPickAvatar?.(file);
        }}
      />
    </>
  );
}
