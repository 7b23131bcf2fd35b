import { capitalized } from '../../language/wording.ts';
import { plain } from '../../language/write-markdown.ts';
import type { Order } from '../abilities.ts';
import { TODOS_LINK } from '../links.ts';
import { addressee } from './ask-routine.ts';

const IN_CARDS = `You can change your ${TODOS_LINK} in each card that shows them: say “Show my to-dos”.`;

const OF_ROUTINES =
  'Say “Pause” or “Resume” and the name of a routine. What it does and when stands in its instructions: press its name above its chat.';

/** Where the user can do what the assistant can't. The first that fits is named. */
const PLACES: readonly (readonly [asked: RegExp, place: string])[] = [
  [
    /\b(?:create|make|add|set up|new)\b.*\broutines?\b/i,
    'Tell me what to keep doing for you, and when: “Every weekday at 9, list my to-dos”.',
  ],
  [/\b(?:routines?|briefs?)\b/i, OF_ROUTINES],
  [/\b(?:to-?dos?|tasks?|reminders?|list)\b/i, IN_CARDS],
  [/\b(?:recaps?|summary|summaries|minutes of)\b/i, 'You can edit and share a recap on its own page: say “Open my last recap”.'],
  [/^.*\b(?:record|recording|listen|listening|transcribe)\b/i, 'Press “Start listening”, and I listen until you stop it.'],
  [/\b(?:meetings?|sessions?|transcripts?)\b/i, 'You can rename and delete its chat in the list of your chats.'],
  [/\b(?:chats?|conversations?)\b/i, 'You can rename and delete chats in their list.'],
  [/\b(?:notes?|memory|memories)\b/i, 'Name what I shall forget, such as “Forget the wifi password”.'],
  [/\b(?:files?|documents?)\b/i, 'Say “Open” and its name to see a file, or “Collect everything about Anna” for a new one.'],
  [
    /\b(?:settings?|language|theme|dark|light mode|microphone|notifications?|my (?:name|picture|photo|avatar)|account|log out|sign out)\b/i,
    'You find that in the settings.',
  ],
];
const placeFor = (sentence: string): string | undefined => PLACES.find(([asked]) => asked.test(sentence))?.[1];

const HOW_TO =
  /^(?:how|where) (?:do|can|could|would|should) (?:i|you|we|one) (?:create|set up|change|delete|remove|rename|edit|share|record|start|stop|turn|switch|pause|resume|listen|transcribe|log out|sign out)\b/i;

/** "How do I change the language?" */
export const tellHow: Order = {
  takes: ({ sentence }) => HOW_TO.test(sentence) && placeFor(sentence) !== undefined,
  carryOut: async ({ wanted: { sentence } }, _, reply) => {
    await reply.write(placeFor(sentence) ?? '');
    return true;
  },
};

/** What people do themselves once they are reminded of it. */
const ERRAND =
  /^(?:book|order|send|call|phone|text|e-?mail|message|write|reply|answer|pay|buy|transfer|print|invite|reserve|fix|repair|clean|water|feed|wash|pick up|schedule|cancel)\b/i;
const LONGEST_ERRAND = 80;
const ABILITIES = 'I find what you’ve told me, and keep your to-dos.';

/** "Buy milk!" as what the user could say to be reminded of it. */
export function asReminder(sentence: string): string | undefined {
  const task = sentence.replace(/[\s.!?]+$/, '').replace(/^(\p{L}+) (?:me|us) /u, '$1 ');
  const isErrand = ERRAND.test(task) && task.length <= LONGEST_ERRAND;
  return isErrand ? `Remind me to ${task.charAt(0).toLowerCase()}${task.slice(1)}` : undefined;
}

function adviceFor(sentence: string): string {
  const reminder = asReminder(sentence);
  return reminder ? `If it helps, say “${plain(reminder)}”.` : (placeFor(sentence) ?? ABILITIES);
}

/** "Change the wifi password to redapple9" */
const NEW_VALUE = /^(?:change|update|set|correct) (?<thing>(?:the|my|our) .+?) to (?<value>.+)$/i;

function correctionFor(sentence: string): string | undefined {
  const { thing, value } = NEW_VALUE.exec(sentence)?.groups ?? {};
  return thing && value && `If it has changed, tell me: “${plain(capitalized(thing))} is now ${plain(value)}”.`;
}

/** Takes every order that nothing else could carry out. It is never kept as something that the user has told. */
export const refuse: Order = {
  takes: ({ want, isTold }) => !isTold && (want === 'do' || want === 'change' || want === 'finish' || want === 'remove' || want === 'add'),
  carryOut: async (request, sources, reply) => {
    const { want, sentence } = request.wanted;
    const { routine, said } = addressee(request, sources);
    await reply.write(answer());
    return true;

    function answer(): string {
      if (want === 'do') return `I can’t do that for you. ${adviceFor(sentence)}`;
      const place = placeFor(sentence) ?? correctionFor(sentence);
      if (!place && routine && /\b(?:it|this|that)\b/i.test(said)) return `I can’t do that with “${plain(routine.name)}”. ${OF_ROUTINES}`;
      return `I can’t do that: I found nothing that fits. ${place ?? IN_CARDS}`;
    }
  },
};
