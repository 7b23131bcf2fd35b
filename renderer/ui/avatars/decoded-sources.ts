/** The photos that this page has decoded, oldest first: an avatar that comes again shows its photo at once. */

const DECODED_AVATAR_LIMIT = 200;

const decodedAvatarSources = new Set<string>();

export const isDecodedSource = (source: string): boolean => decodedAvatarSources.has(source);

export function rememberDecodedSource(source: string): void {
  decodedAvatarSources.delete(source);
  decodedAvatarSources.add(source);
  if (decodedAvatarSources.size <= DECODED_AVATAR_LIMIT) return;
  const [oldest] = decodedAvatarSources;
  if (oldest !== undefined) decodedAvatarSources.delete(oldest);
}
