/** What transcripts call somebody whom the recogniser can't tell from others. Their paragraphs are named one by one. */
export const UNKNOWN_SPEAKER = 'speaker_unknown';

/** Who a speaker is where it is the user: the same person in all sessions, and another one in each account. */
export const ownLabelId = (account: number): string => `user-${account}`;
