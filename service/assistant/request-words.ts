import { CLOCK } from '../language/clock-words.ts';
import { begins, either, holds, type Words } from '../language/phrases.ts';
import type { Kind, Want } from './wanted.ts';

/** The words by which a request is known. `wanted.ts` says in which order they count. */

/** What is to come again and again is read in English only, but for reminders. */
export const IN_GERMAN_AGAIN =
  /^(?=.*\b(?:jede[nrs]?|täglich|wöchentlich|werktags|\p{L}+tags|mittwochs)\b).*\b(?:zeige?|sage?|schicke?|liste|nenne?|gib|fasse?) (?:mir|uns|meine?|alle)\b/iu;

/** A request that begins with these words. The first that fits counts. */
export const BEGINNINGS: readonly (readonly [want: Want, words: Words])[] = [
  [
    'tell',
    /^(?:don['’]t forget|remember|keep (?:in mind|(?:this|that):)|note|save|memori[sz]e|store|(?:write|jot) .*\bdown|(?:make|take|add|write|leave) (?:an?|this) note)\b(?! to\b)/,
  ],
  ['remove', begins('do not remind me, stop reminding me, no need to remind me, need to remind me, there is no need to remind me')],
  [
    'change',
    begins(`do not repeat, stop repeating, it/that/this should/must not repeat, it/that/this should/must be on/at/by/for/in/next/tomorrow/today,
      it/that/this has/needs/supposed to be on/at/by/for/in/next/tomorrow/today`),
  ],
  ['change', begins('leave it/that/this/them for/until/till/to')],
  ['chat', begins('do not delete/remove/tick/mark/move/change/add/cancel/postpone, leave/keep it/that/this/them')],
  ['finish', begins('tick/check/cross/strike … off/out')],
  ['finish', begins('mark/set/put … done/do/finished/complete/completed/paid/bought/ready/erledigt')],
  ['finish', begins('tick, finish, complete, close')],
  [
    'remove',
    begins(
      'delete, remove, erase, trash, scrap, scratch, ditch, drop, cancel, forget, clear, kill, dismiss, skip, lösch, lösche, entferne',
    ),
  ],
  ['remove', begins('throw/get/take/strike/kick/wipe … away/out/rid/off/from')],
  [
    'change',
    begins(
      'move, push, bump, swap, repeat, postpone, reschedule, re-schedule, shift, delay, snooze, change, rename, edit, extend, flag, unflag, star',
    ),
  ],
  ['change', begins('untick, uncheck, reopen, undo, verschieb, verschiebe')],
  ['change', begins('put/bring/pull/set/mark/make/leave … off/back/forward/to/until/till/important/urgent/flagged/earlier/later')],
  ['change', begins('make it/that/this/them/the, call/name it/that/this, i meant, rather, better')],
  ['change', /^(?:put|set) .+ (?:on|for) (?:the |next |this )?(?:\w+day|tomorrow|weekend|\d+(?:st|nd|rd|th))\b/],
  // "I need two more days for the invoice", "For the invoice give me another day", "Give me until the 19th for it"
  ['change', /^(?=.*\bfor\b)(?:for .+ )?(?:give me|i need) (?:(?:\w+ more|another) (?:hour|day|week)|(?:until|till) )/],
  ['sum up', begins('sum, summarise, summarize, recap')],
  ['sum up', either(begins('brief/fill/catch/update … me'), begins('give/fasse … recap/rundown/briefing/zusammen'))],
  // "Jeden Werktag um 9 zeig mir …": `refuse.ts` says how to ask for it.
  ['do', IN_GERMAN_AGAIN],
  ['list', either(begins('list, count'), begins('go/run through'))],
  ['open', begins('open, show, display, view, read, zeig, zeige, öffne')],
  ['open', begins('pull/bring up, take me to, go to, let me see/read, let me have a look')],
  // "Find me the price list"; but nobody here can "get me a coffee".
  ['open', /^(?:find|get|fetch|bring|send|hand) me (?!an? |some |two |three |four |\d)(?=\S)/],
];

/** "Put the piano at 5 pm", "let's say 4 pm for the vet" */
export const PUT_AT = new RegExp(
  `^(?:(?:put|say) (?:the|my|our) (?:\\p{L}+ ){1,2}(?<! (?:out|on|in|up|away|down|off) )(?:at|for)|(?:say|go for|make it)(?: at)?) ${CLOCK}(?:\\W*$| (?:for|with) )`,
  'iu',
);

const SERVICES = `book, order, reserve, schedule, invite, send, text, email, e-mail, message, write, draft, reply, answer, translate, play, transfer,
  print, turn, switch, start, stop, record, lock, unlock, post, share, forward`;

/** People count on such services, so an order for one is no plan of their own, unless it begins with its time. */
export const SERVICE: Words = begins(`${SERVICES}, set`);

/** What nobody here can do, though people ask for it. */
export const OUTSIDE: Words = either(
  begins(SERVICES),
  begins(`call, phone, ring, ping, pay, buy, fetch, wake, calculate, compute, sing, dance, draw, paint, design, fix, repair, google, browse,
    drive, cook, clean, download, install, upload, tweet, explain, convert, hire, sell, rent, ship, water, feed, wash, iron, fax, scan,
    copy, navigate, schreib, schreibe, übersetze, buche, bestelle`),
  begins(`get/bring/make me/us, make a, pause the music, set a/an/the/my alarm/timer/clock, check in/the, pick up, help me write/with, find me a/an,
    tell me a joke/story, search the web/internet`),
  /^(?:let|tell) (?!me\b|us\b)\p{L}/iu,
);

const OWN = begins('finish, complete, close, take, get, throw, drop, clear, read, bring, do, go, change, put');
/** Where such an order names a time, nobody wants it done here and now: "Finish the slides by Friday". */
export const OWN_DEED: Words = {
  test: (line) =>
    OWN.test(line) &&
    !/^(?:do(?:n['’]t| not)\b|\w+ (?:it|that|this|them)\b|change .* to\b|put (?!.* (?:out|in|on|by|at|away|into|under|up|down|together)\b))|(?:list|to-dos?|tasks?)$/i.test(
      line,
    ),
};

export const SUMMARY = holds(
  'summary/summarise/summarize/gist/highlights/overview/tldr/zusammenfassung, sum up, main/key/important points/things/results, in a nutshell, short version',
);
const MEETING = '(?:meeting|call|interview|session|conversation)';
const DAY = '(?:(?:in|at|during|on) .+|today|yesterday|earlier|this \\w+|last \\w+)';
export const ABOUT_MEETING = new RegExp(
  `what (?:(?:did|have|has) (?:\\w+ ){1,2}(?:do(?!n)|talk|speak|spoken|discuss|sa[iy]|decide|agree|promise)\\w*(?: about| me| us)?(?: ${DAY})?$|happened|was (?:said|discussed|decided|agreed|it about|going on)|came out|went on|were the results|did i miss)|(?:what|how)\\b.* (?:about|open|undecided|unclear|decided|agreed|did|was|were) .*${MEETING}|what.* ${MEETING}.* about$|worum ging es`,
  'i',
);

const KINDS: readonly (readonly [kind: Kind, words: Words])[] = [
  // Whatever else its name says.
  ['file', /[\p{L}\p{N}_)-]\.(?:md|txt|csv|json|html?|pdf|docx?|xlsx?|pptx?|png|jpe?g|gif|webp|svg|zip)\b/iu],
  ['to-do', holds('to-do/to-dos/todo/todos/task/tasks/reminder/reminders/aufgabe/aufgaben, my/the/shopping/do list')],
  ['recap', holds('recap/recaps/summary/summaries, minutes of')],
  ['file', holds('file/files/document/documents/pdf/pdfs/attachment/attachments/datei/dateien/dokument/dokumente')],
  ['meeting', holds('meeting/meetings/call/calls/session/sessions/interview/interviews/conversation/conversations/discussion/discussions')],
  ['note', holds('note/notes/memory/memories/notiz/notizen, i wrote/write/noted, i told/tell you, i have written')],
  ['chat', holds('chat/chats/message/messages')],
  ['person', holds('who/people/somebody/anybody/contact/contacts')],
];

export const kindIn = (sentence: string): Kind | undefined => KINDS.find(([, words]) => words.test(sentence))?.[0];

/** What people say who lack an answer, whether or not they put it as a question. */
const LACKING =
  "(?:can['’]?t|cannot|don['’]t|do not) (?:\\w+ )?(?:find|remember|recall|know)(?= \\S)|forg[oe]t(?:ten)?(?! to)|lost(?= (?:the|my|our) )";
/** Questions that aren't put as such. */
export const SEEKING = new RegExp(
  `^(?:(?:(?:i|we)(?:['’]\\w+| am| have| would)? )?(?:${LACKING}|(?:looking|searching) for|(?:need|want|(?<=d )(?:like|love)) (?:the|my|to know|to see|[\\w-]+['’]s))|any (?:idea|clue|news)|do you (?:know|remember|have)|(?:tell|give) me|let me know|look (?:up|for|at)|search|find|(?:have|take) a look|check (?:if|wh\\w+|how))\\b`,
  'i',
);
/** "I'm at the gym and can't remember the locker code", "Before I call them, I should know who …": it stands within what is told. */
export const WONDERING = new RegExp(
  `\\b(?:${LACKING}) (?:the|my|our)\\b|\\b(?:${LACKING}|(?:to|should|must) (?:know|find out|check)|(?:tell|show|say|give|remind|interest|help|ask\\w*) (?:me|us)|wonder(?:ing)?|(?:any|no) (?:idea|clue)|not sure|let me know)\\b.*\\b(?:wh(?:at|en|ere|o|om|ose|ich|y|ether)|how|if)\\b`,
  'i',
);

export const DONE =
  /(?:\b(?:is|are|am)|['’][ms]) (?:already |now |finally |all )?(?:done|finished|completed|settled|sorted)\b|^(?:i(?:['’]ve| have)? )?(?:already |just |finally |all )?(?:done|finished)\b|^[^,]+ (?:sorted|dealt with)$|^[^,]+ got (?:it|them)$|[,:] done(?: and \p{L}+)?$|: (?:all|now|finally) (?:ready|settled|paid|done|finished|sorted)(?: since .+)?$/iu;
/** "I'll call Maria at three instead", "the tickets an hour later": only together with a time. */
export const RATHER = either(
  holds('instead/rather/later/earlier/sooner, is/be/works/me better, push/move/shift to/until/till'),
  begins('to/until/till'),
);
/** "The cat food's in the car you can cross that off": who dictates makes no pause before an order. */
export const POINTED = /(?<=\S) (?=(?:(?:can|could|would) you|you can) (?:please )?\p{L}+ (?:it|that|this|them)\b)/iu;
/** "My colleague, who is from Spain, …" */
export const RELATIVE = /^(?:who|which|whose|where|when)(?:['’]s| (?:is|was|are|were|has|had|will|can))\b/i;

/** Verbs that begin sentences without being asked of anybody: "Love it", "Let me think". */
export const THINKING: Words = begins(
  `need, want, love, hate, like, hope, guess, think, mean, see, let, thank, wish, feel, have, sound, look, bless, welcome, enjoy, tell,
    remind, say, give, show`,
);

/** Asked of Zelu itself: nothing that the user has can answer it. "Do you like music?" */
export const ABOUT_ZELU =
  /\bwithout you\b|\bwhere was i\b|\byou (?:get|got|know) (?:that|this|it)$|^who (?:made|built|created) you\b|^(?:do|are|can|have|would) you (?:\w+ly |ever |also )?(?:like|love|hate|enjoy|eat|drink|sleep|dream|feel|believe|married)\b(?!.* (?:my|our|the) )/i;
