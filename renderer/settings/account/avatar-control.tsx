import { useTranslation } from 'react-i18next';
import type { UserProfile } from '../../../common/server/api/user.ts';
import { AvatarPicker } from '../../people/avatar-picker.tsx';
import { ownIdentity } from '../../ui/avatars/identity.ts';
import type { ProfileControls } from '../controls.ts';

export interface AvatarControlProps {
  userInfo: UserProfile | undefined;
  profile: ProfileControls;
}

/** The user's photo. */
export function AvatarControl({ userInfo, profile: { busy, onPickAvatar } }: AvatarControlProps) {
  const { t } = useTranslation();
  const { id, nickname = '', email = '', avatar } = userInfo ?? {};
  return (
    <AvatarPicker
      size={40}
      name={nickname || email}
      seedKey={id === undefined ? undefined : ownIdentity(id)}
      imageUrl={avatar ?? undefined}
      label={t('settings.profile.changeAvatar')}
      uploading={busy === 'avatar'}
      disabled={busy !== null}
      onPick={onPickAvatar}
    />
  );
}
