import { withoutLead } from '../language/clauses.ts';
import { anyOf } from '../language/date-words.ts';
import { saidWords, setOf } from '../language/phrases.ts';

/** Knows which requests are for a text that somebody would have to write: "Write an email to …", "Schreib mir eine Agenda". */

/** The languages in which a text can be asked for, as a request names them to a model. */
export type TextLanguage =
  | 'English'
  | 'German'
  | 'French'
  | 'Spanish'
  | 'Italian'
  | 'Portuguese'
  | 'Japanese'
  | 'Korean'
  | 'Simplified Chinese'
  | 'Traditional Chinese';

/** "Écris-moi" is two words. */
const partsIn = (text: string): string[] => text.toLowerCase().match(/\p{L}+/gu) ?? [];

const TEXT = `(?:${anyOf([
  ...setOf(`e-mail email mail message letter reply replies answer agenda summary summaries outline speech speeches toast poem post tweet caption
    announcement invitation proposal report slogan headline draft text bio description article script paragraph sentence story stories translation
    checklist template wording`),
  ...['press release', 'talking point', 'thank-you note', 'job ad', 'cover letter', 'subject line'],
])}s?|ideas|questions for)`;
/** "The summary" is there already, and somebody only wants to see it. */
const NEW = `(?:(?:me|us) )?(?:(?!to-?do|reminder|the|my|our)[\\p{L}\\d-]+ ){0,4}?${TEXT}(?!\\p{L})`;

const WRITING = setOf('draft compose rephrase reword rewrite paraphrase proofread proof-read translate');
const ENGLISH = new RegExp(
  [
    `(?:make|create|prepare|suggest|give|put together|come up with|think of|brainstorm|word|formulate|outline) ${NEW}`,
    `i(?: need| want|['’]d like| would like) ${NEW} (?:for|to|about|that)(?!\\p{L})`,
    '(?:make|turn|shorten|summari[sz]e|sum up|improve|polish|correct|simplify) (?:this|the following)(?: \\p{L}+){0,6}:',
    `(?:summari[sz]e|sum up|turn|put) .+ (?:as|into|in) an? (?:\\p{L}+ )?${TEXT}(?!\\p{L})`,
  ]
    .map((asked) => `^${asked}`)
    .join('|'),
  'iu',
);
/** What is noted or put on a list is no text to be written, and neither is what is sent: "Write down …", "Write to Anna", "Write milk on my list". */
const NOTED =
  /^write (?:(?:it|this|that|me|us) )?(?:(?:down|up on|to|back)\b|(?:(?:an?|the|my|new) )*(?:reminder|to-?do))|\b(?:on|to|in|onto|into) (?:my|the|our) (?:\p{L}+ )?(?:list|to-?dos?|calendar|notes)\b/iu;

function isEnglish(text: string): boolean {
  const asked = withoutLead(text).replace(/^help me (?:to )?/i, '');
  const [verb = '', next] = saidWords(asked);
  return WRITING.has(verb) || ENGLISH.test(asked) || (verb === 'write' && next !== undefined && !NOTED.test(asked));
}

/** The words that ask for a text, alone or behind "Can you …?". Of languages that share one, the first counts. */
const ABROAD: readonly (readonly [language: TextLanguage, verbs: ReadonlySet<string>])[] = [
  [
    'German',
    setOf(
      'schreib schreibe schreiben verfass verfasse verfassen formulier formuliere formulieren übersetz übersetze übersetzen entwirf entwerfen',
    ),
  ],
  ['French', setOf('écris écrivez écrire rédige rédigez rédiger traduis traduisez traduire reformule reformulez reformuler')],
  [
    'Spanish',
    setOf(`escribe escriba escríbeme escríbenos escríbame escribir escribirme redacta redacte redáctame redactar redactarme traduce traduzca tradúceme
      traducir traducirme reformula reformular`),
  ],
  [
    'Italian',
    setOf(`scrivi scriva scrivimi scrivici scrivere scrivermi redigi rediga redigere traduci traduca traducimi tradurre tradurmi riformula
      riformulare`),
  ],
  ['Portuguese', setOf('escreva escreve escrever redija redige redigir traduz traduza traduzir reformule')],
];
const CAN =
  setOf(`kannst könntest würdest können könnten peux pourrais pouvez pourriez puedes podrías puede podría puoi potresti può potrebbe pode poderia
  podes`);
const POLITE = setOf('bitte hey zelu und jetzt s il te vous plaît plait et por favor y per favore e você me');
/** "Schreib auf: …", "Schreib Brot auf meine Liste" */
const NOTED_ABROAD = /schreibe? (?:dir |mir )?(?:auf|mit)(?!\p{L})|(?:auf|mit|ab|an)[.!]*$|auf (?:die|meine) \p{L}*liste/iu;

function languageAbroad(text: string): TextLanguage | undefined {
  const words = partsIn(text);
  const begin = words.findIndex((word) => !POLITE.has(word));
  const asking = words.slice(begin, CAN.has(words[begin] ?? '') ? undefined : begin + 1);
  const language = ABROAD.find(([, verbs]) => asking.some((word) => verbs.has(word)))?.[0];
  return language === 'German' && NOTED_ABROAD.test(text) ? undefined : language;
}

const JAPANESE = /(?:書い|作っ|作成し|翻訳し|訳し|考え|まとめ)て(?:ください|下さい|くれ|ほしい|もらえ|もらい|いただけ|頂け|$).{0,12}$/u;
const KOREAN = /(?:써|작성해|번역해|만들어|지어)\s?(?:줘|주세요|줄래|주실|주시겠).{0,8}$/u;
const CHINESE =
  /^(?:[請请]|麻[煩烦])?[你您]?(?:可以|能)?(?:[幫帮給给為为替]我.{0,8}?)?(?:[寫写](?!下|到|[進进])|起草|撰[寫写]|草[擬拟]|[擬拟][一寫写]|翻[譯译]|改[寫写])/u;
const TRADITIONAL = /[請煩幫給為寫擬譯]/u;

/** The language of a request for a text, or undefined for any other. */
export function asksForText(request: string): TextLanguage | undefined {
  const text = request.trim();
  if (isEnglish(text)) return 'English';
  if (JAPANESE.test(text)) return 'Japanese';
  if (KOREAN.test(text)) return 'Korean';
  if (CHINESE.test(text)) return TRADITIONAL.test(text) ? 'Traditional Chinese' : 'Simplified Chinese';
  return languageAbroad(text);
}

const KINDS = new RegExp(`(?<!\\p{L})${TEXT}(?!\\p{L})`, 'giu');
const VERBS = /^(?:please |can you |could you |i )?\p{Script=Latin}+/iu;

/** "Translate this: …" says itself what the text is made of. */
const WORKS_ON =
  /(?<!\p{L})(?:(?:translate|re(?:phrase|word|write)|paraphrase|proof-?read|correct|polish|shorten|simplify|make this)(?!\p{L})|übersetz|formulier.* um|tradu[izc]|r[ei]formul)|翻[訳译譯]|번역|改[写寫]/iu;
const FIRST_WORDS = 40;

/** Whether a request is only about words that come with it. */
export const worksOnText = (request: string): boolean => WORKS_ON.test(request.trim().slice(0, FIRST_WORDS));

/** What a text is to be about: neither that it is to be written, nor what kind of text it is. */
export const subjectOf = (request: string): string =>
  request.trim().replace(VERBS, '').replace(KINDS, ' ').split(' ').filter(Boolean).join(' ');

/** What may stand before a word that says how a text is to become: "And now a bit …", "Mach es etwas …", "Un po’ più …" */
const SOFT =
  setOf(`and now ok okay great good nice thanks thank you but please can could a bit little much even und jetzt bitte danke gut aber mach mache es das sie ihn
  etwas ein bisschen noch viel et fais le rends un peu y hazlo un poco más e rendilo fallo po più deixe um pouco mais`);
const CHANGED =
  setOf(`shorter longer friendlier nicer politer warmer simpler clearer funnier casual formal mention rewrite translate shorten kürzer länger
  freundlicher förmlicher lockerer einfacher höflicher persönlicher corto corta largo larga
  amable sencillo sencilla breve lungo lunga amichevole formale simple semplice gentile curto curta longo longa amigável simples`);
const CHANGES = new RegExp(
  `^(?:(?:make|keep) (?:it|this|that|the ${TEXT})|leave out|plus (?:court|long|amical|formel|simple|poli)e?|sign (?:it|with)|(?:(?:the same|that|this|it) )?(?:in|auf) (?:english|german|french|spanish|italian|portuguese|japanese|korean|chinese|deutsch|englisch|französisch|spanisch|italienisch)|(?:more|less|too) \\p{L}+(?: please)?$)(?!\\p{L})|^(?:もっと|더 |再|更|短一|[长長]一)`,
  'iu',
);

/** "Make it shorter", "a bit friendlier, please", "Kürzer", "in German": what somebody says of a text that was just written. */
export function changesText(text: string): boolean {
  const words = partsIn(text);
  const said = words.slice(words.findIndex((word) => !SOFT.has(word)));
  return CHANGED.has(said[0] ?? '') || CHANGES.test(said.join(' '));
}
