import { i18n } from '../../common/i18n/i18n.ts';
import { zeluServerSdk } from '../../common/server/runtime.ts';

/** Photos that the user picks, of themselves or of others. */

const AVATAR_MAX_MB = 5;
const AVATAR_MAX_BYTES = AVATAR_MAX_MB * 1024 * 1024;
export const AVATAR_MIME_TYPES: readonly string[] = ['image/png', 'image/jpeg', 'image/webp'];

/** Why the file can't be used, in the user's words; null when it can. */
export function avatarFileProblem({ type, size }: Pick<File, 'type' | 'size'>): string | null {
  if (!AVATAR_MIME_TYPES.includes(type)) return i18n.t('settings.profile.avatarUnsupported');
  return size > AVATAR_MAX_BYTES ? i18n.t('settings.profile.avatarTooLarge', { value: AVATAR_MAX_MB }) : null;
}

/** Answers the address at which pages find the photo. */
export async function uploadAvatarImage(file: File): Promise<string> {
  const { url } = await zeluServerSdk.upload.image({ file, filename: file.name, purpose: 'avatar' });
  return url;
}
