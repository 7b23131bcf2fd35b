import { plain } from '../language/write-markdown.ts';
import type { Order } from './abilities.ts';
import { TODOS_LINK } from './links.ts';

/** Where the user can do what the assistant can't. The first that fits is named. */
const PLACES: readonly (readonly [asked: RegExp, place: string])[] = [
  [/\b(?:to-?dos?|tasks?|reminders?|list)\b/i, `You can change your ${TODOS_LINK} in each card that shows them: say “Show my to-dos”.`],
  [/\b(?:recaps?|summary|summaries|minutes of)\b/i, 'You can edit and share a recap on its own page: say “Open my last recap”.'],
  [/\b(?:meetings?|sessions?|recordings?|transcripts?)\b/i, 'You can rename and delete its chat in the list of your chats.'],
  [/\b(?:chats?|conversations?)\b/i, 'You can rename and delete chats in their list.'],
  [/\b(?:routines?|briefs?)\b/i, 'Say “Pause” or “Resume” and the name of the routine.'],
  [/\b(?:settings?|language|theme|dark|light mode|microphone|notifications?|password)\b/i, 'You find that in the settings.'],
];

/** What people do themselves once they are reminded of it. */
const ERRAND =
  /^(?:book|order|send|call|phone|text|e-?mail|message|write|reply|answer|pay|buy|transfer|print|invite|reserve|fix|repair|clean|water|feed|wash|pick up|schedule|cancel)\b/i;
const LONGEST_ERRAND = 80;
const ABILITIES = 'I find what you’ve told me, and keep your to-dos.';

/** Takes every order that nothing else could carry out. It is never kept as something that the user has told. */
export const refuse: Order = {
  takes: ({ want, isTold }) => !isTold && (want === 'do' || want === 'change' || want === 'finish' || want === 'remove' || want === 'add'),
  carryOut: async ({ wanted: { want, sentence } }, _, reply) => {
    const place = PLACES.find(([asked]) => asked.test(sentence))?.[1];
    if (want === 'do') {
      const task = plain(sentence.replace(/[\s.!?]+$/, '').replace(/^(\p{L}+) (?:me|us) /u, '$1 '));
      const isErrand = ERRAND.test(task) && task.length <= LONGEST_ERRAND;
      const reminder = isErrand ? `If it helps, say “Remind me to ${task.charAt(0).toLowerCase()}${task.slice(1)}”.` : ABILITIES;
      await reply.write(`I can’t do that for you. ${isErrand ? reminder : (place ?? reminder)}`);
      return true;
    }
    await reply.write(
      `I can’t do that: I found nothing that fits. ${place ?? `Your ${TODOS_LINK} can be changed in each card that shows them: say “Show my to-dos”.`}`,
    );
    return true;
  },
};
