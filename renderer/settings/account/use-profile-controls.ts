import { useState } from 'react';
import { i18n } from '../../../common/i18n/i18n.ts';
import type { UserProfile } from '../../../common/server/api/user.ts';
import { ANALYTICS_EVENTS, trackEvent } from '../../analytics/analytics.ts';
import { avatarFileProblem, uploadAvatarImage } from '../../people/avatar-file.ts';
import { runConvergingMutation } from '../../server/converging-mutation.ts';
import { currentUser } from '../../store.ts';
import { notify } from '../../ui/notices/notify.ts';
import type { ProfileControls } from '../controls.ts';
import { READ_ONLY_CONTROLS } from '../idle-controls.ts';
import { editUser, type SettingsWriteQueries, tellFailedWrite } from '../user-writes.ts';

export interface ProfileEdit {
  readonly nickname?: string;
  readonly avatar?: string;
}

type Shown = Pick<UserProfile, 'nickname' | 'avatar'>;

/** Whether a record shows the edit. The server may keep a photo under an address of its own. */
export function profileEditVisible({ nickname, avatar }: ProfileEdit, user: Shown, before: Shown | undefined): boolean {
  if (nickname !== undefined && user.nickname !== nickname) return false;
  if (avatar === undefined || user.avatar === avatar) return true;
  const shown = user.avatar?.trim() ?? '';
  return shown !== '' && shown !== (before?.avatar?.trim() ?? '');
}

async function editProfile({ data: before, mutate }: SettingsWriteQueries['userQuery'], edit: ProfileEdit): Promise<void> {
  const isVisible = (user: Shown) => profileEditVisible(edit, user, before);
  let isAnswered = false;
  const isRead = await runConvergingMutation({
    mutation: () => editUser(edit),
    applyLocalProjection: (user) => {
      isAnswered = isVisible(user);
      if (!isAnswered || !before) return;
      const shown = edit.avatar === undefined ? edit : { ...edit, avatar: user.avatar?.trim() || edit.avatar };
      void mutate((now = before) => ({ ...now, ...shown }), { revalidate: false });
    },
    revalidate: mutate,
    isApplied: isVisible,
  });
  if (!isAnswered && !isRead) throw new Error(i18n.t('settings.profile.updateNotApplied'));
}

/** Name and photo of the user. Only one of them is saved at a time. */
export function useProfileControls(enabled: boolean, { userQuery }: SettingsWriteQueries): ProfileControls {
  const [busy, setBusy] = useState<ProfileControls['busy']>(null);
  if (!enabled || !window.zelu?.auth?.edit) return READ_ONLY_CONTROLS.profile;

  const save = async (field: 'nickname' | 'avatar', prepare: () => Promise<ProfileEdit>) => {
    const isSameUser = currentUser();
    setBusy(field);
    try {
      const edit = await prepare();
      // A photo takes its time. It must not become that of whoever has signed in meanwhile.
      if (!isSameUser()) return false;
      await editProfile(userQuery, edit);
      if (isSameUser()) notify.success(i18n.t('settings.profile.updated'));
      return true;
    } catch (failure) {
      if (isSameUser()) tellFailedWrite(i18n.t('settings.profile.updateFailed'), failure);
      return false;
    } finally {
      setBusy(null);
    }
  };
  return {
    busy,
    onSaveNickname: async (nickname) => {
      const isSaved = await save('nickname', async () => ({ nickname }));
      if (isSaved) trackEvent(ANALYTICS_EVENTS.ACCOUNT_NAME_CHANGED, { char_count: nickname.length });
      return isSaved;
    },
    onPickAvatar: (file) => {
      const problem = avatarFileProblem(file);
      if (problem) notify.error(problem);
      else void save('avatar', async () => ({ avatar: await uploadAvatarImage(file) }));
    },
  };
}
