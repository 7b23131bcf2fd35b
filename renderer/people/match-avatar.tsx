import { useSignedInAccountId } from '../server/auth-state.tsx';
import { Avatar } from '../ui/avatars/avatar.tsx';
import { ownIdentity, personIdentity } from '../ui/avatars/identity.ts';
import { type AssignMatch, SELF_MATCH_ID } from './speaker-targets.ts';

export interface MatchAvatarProps {
  readonly size: number;
  readonly match: Pick<AssignMatch, 'id' | 'displayName'>;
}

/** Somebody whom a speaker can be, in the colour that they have in lists and transcripts. */
export function MatchAvatar({ size, match: { id, displayName } }: MatchAvatarProps) {
  const account = useSignedInAccountId();
  const isUser = id === SELF_MATCH_ID && account !== null;
  const seedKey = isUser ? ownIdentity(account) : id.replace(/^label:(.*)$/, (_, labelId: string) => personIdentity(labelId));
  return <Avatar size={size} name={displayName} seedKey={seedKey} />;
}
