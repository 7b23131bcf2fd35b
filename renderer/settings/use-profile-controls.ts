import { useMemo, useState } from 'react';
import { i18n } from '../../common/i18n/i18n.ts';
import type { UserProfile } from '../../common/server/api/user.ts';
import { ANALYTICS_EVENTS, trackEvent } from '../analytics/analytics.ts';
import { avatarFileProblem, uploadAvatarImage } from '../people/avatar-file.ts';
import { runConvergingMutation } from '../server/converging-mutation.ts';
import { notify } from '../ui/notices/notify.ts';
import { useLatest } from '../use-latest.ts';
import { editUser, type SettingsWriteQueries, tellFailedWrite } from './user-writes.ts';

/** Name and photo of the user. Only one of them is saved at a time, and both only where the actions are there. */
export interface ProfileControls {
  readonly busy: 'nickname' | 'avatar' | null;
  /** Answers whether the name was saved. */
  readonly onSaveNickname?: (nickname: string) => Promise<boolean>;
  readonly onPickAvatar?: (file: File) => void;
}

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

const READ_ONLY: ProfileControls = { busy: null };

export function useProfileControls(enabled: boolean, queries: SettingsWriteQueries): ProfileControls {
  const latest = useLatest(queries);
  const [busy, setBusy] = useState<ProfileControls['busy']>(null);
  const canEdit = enabled && window.zelu?.auth?.edit !== undefined;

  const actions = useMemo(() => {
    const save = async (field: 'nickname' | 'avatar', read: () => ProfileEdit | Promise<ProfileEdit>) => {
      setBusy(field);
      try {
        await editProfile(latest.current.userQuery, await read());
        notify.success(i18n.t('settings.profile.updated'));
        return true;
      } catch (failure) {
        tellFailedWrite(i18n.t('settings.profile.updateFailed'), failure);
        return false;
      } finally {
        setBusy(null);
      }
    };
    return {
      onSaveNickname: async (nickname: string) => {
        const isSaved = await save('nickname', () => ({ nickname }));
        if (isSaved) trackEvent(ANALYTICS_EVENTS.ACCOUNT_NAME_CHANGED, { char_count: nickname.length });
        return isSaved;
      },
      onPickAvatar: (file: File) => {
        const problem = avatarFileProblem(file);
        if (problem) notify.error(problem);
        else void save('avatar', async () => ({ avatar: await uploadAvatarImage(file) }));
      },
    };
  }, [latest]);

  return useMemo(() => (canEdit ? { busy, ...actions } : READ_ONLY), [canEdit, busy, actions]);
}
