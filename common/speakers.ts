/** What transcripts call somebody whom the recogniser can't tell from others. Their paragraphs are named one by one. */
export const UNKNOWN_SPEAKER = 'speaker_unknown';
