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

const TEXT =
  '(?:e-?mails?|mails?|messages?|letters?|repl(?:y|ies)|answers?|agendas?|summar(?:y|ies)|outlines?|speech(?:es)?|toasts?|poems?|posts?|tweets?|captions?|announcements?|invitations?|proposals?|reports?|slogans?|headlines?|drafts?|texts?|bios?|descriptions?|articles?|press releases?|scripts?|talking points|thank-you notes?|ideas|questions for|paragraphs?|sentences?|stor(?:y|ies)|job ads?|cover letters?|subject lines?|translations?|checklists?|templates?|wordings?)';
/** "The summary" is there already, and somebody only wants to see it. */
const NEW = '(?:(?:me|us) )?(?:(?:an?|some|two|three|four|five|ten|\\d+) )?(?:(?!to-?do|reminder|the|my|our)[\\p{L}-]+ ){0,3}?';
const POLITE_EN =
  "(?:(?:hey|hi|ok(?:ay)?|so|now|and|please|zelu)[, ]+)*(?:(?:can|could|would|will) you (?:please |maybe |quickly )?|i(?:['’]d| would) like you to |i want you to |help me (?:to )?|let['’]s )?(?:please )?";

/**
 * What is noted or put on a list is no text to be written, and neither is what is sent: "Write down …", "Write to Anna",
 * "Write milk on my list".
 */
const ENGLISH = [
  `(?:draft|compose|rephrase|reword|rewrite|paraphrase|proof-?read|translate)(?!\\p{L})`,
  `write(?! (?:(?:me|an?|the|my|new) )*(?:reminders?|to-?dos?)(?!\\p{L}))(?! (?:(?:it|this|that|me|us) )?(?:down|up on|to|back)(?!\\p{L}))(?! .* (?:on|onto|to|in|into) (?:my|the|our) (?:\\p{L}+ )?(?:list|to-?dos?|calendar|notes)(?!\\p{L})) \\p{L}`,
  `(?:make|create|prepare|suggest|give|put together|come up with|think of|brainstorm|word|formulate|outline) ${NEW}${TEXT}(?!\\p{L})`,
  `(?:make|turn) (?:this|the following)(?: \\p{L}+){1,6}:`,
  `(?:shorten|summari[sz]e|sum up|improve|polish|correct|simplify) (?:this|the following)(?: \\p{L}+){0,2}:`,
  `(?:summari[sz]e|sum up|turn|put) .+ (?:as|into|in) an? (?:\\p{L}+ )?${TEXT}(?!\\p{L})`,
];

/** By the words with which such a request begins, or in some languages ends. */
const REQUESTS: readonly (readonly [language: TextLanguage, asked: RegExp])[] = [
  ['English', new RegExp(`^${POLITE_EN}(?:${ENGLISH.join('|')})`, 'iu')],
  ['English', new RegExp(`^(?:so |and )?i (?:need|want|['’]d like|would like) ${NEW}${TEXT} (?:for|to|about|that)(?!\\p{L})`, 'iu')],
  [
    'German',
    /^(?:(?:bitte|hey|zelu|und|jetzt)[, ]+)*(?:(?:schreib|verfass|formulier|übersetz)(?:e|en sie|t)?(?!\p{L})(?!.* (?:auf|mit|ab|an)[.!]*$)(?! (?:dir |mir )?(?:auf|mit)(?!\p{L})|.* auf (?:die|meine) (?:\p{L}+)?liste)|entwirf|entwerfen sie|(?:kannst|könntest|würdest) du .*(?:(?<!auf)schreiben|verfassen|formulieren|entwerfen|übersetzen)|(?:können|könnten) sie .*(?:(?<!auf)schreiben|verfassen|formulieren|entwerfen|übersetzen))(?!\p{L})/iu,
  ],
  [
    'French',
    /^(?:(?:s['’]il (?:te|vous) pla[iî]t|zelu|et)[, ]+)*(?:(?:peux-tu|pourrais-tu|pouvez-vous|pourriez-vous) (?:m['’]|me |nous )?(?:écrire|rédiger|traduire|reformuler)|(?:écris|écrivez|rédige|rédigez|traduis|traduisez|reformule|reformulez)(?:-moi|-nous)?)(?!\p{L})/iu,
  ],
  [
    'Spanish',
    /^(?:(?:por favor|zelu)[, ]+)*(?:(?:puedes|podrías|puede|podría) (?:escribir|redactar|traducir|reformular)(?:me|nos)?|(?:escr[ií]be|escriba|escríba|redact[ae]|redáct[ae]|traduce|tradúce|traduzca|reformula)(?:me|nos)?)(?!\p{L})/iu,
  ],
  [
    'Italian',
    /^(?:(?:per favore|zelu)[, ]+)*(?:(?:puoi|potresti|può|potrebbe) (?:scrivere?|redigere?|tradurre?|riformulare?)(?:mi|ci)?|(?:scrivi|scriva|redigi|rediga|traduci|traduca|riformula)(?:mi|ci)?)(?!\p{L})/iu,
  ],
  [
    'Portuguese',
    /^(?:(?:por favor|zelu)[, ]+)*(?:(?:você )?(?:pode|poderia|podes) (?:me )?(?:escrever|redigir|traduzir|reformular)|(?:me )?(?:escrev[ae]|redij[a]|redige|traduz|traduza|reformul[ae])(?:-me)?)(?!\p{L})/iu,
  ],
  ['Japanese', /(?:書い|作っ|作成し|翻訳し|訳し|考え|まとめ)て(?:ください|下さい|くれ|ほしい|もらえ|もらい|いただけ|頂け|$).{0,12}$/u],
  ['Korean', /(?:써|작성해|번역해|만들어|지어)\s?(?:줘|주세요|줄래|주실|주시겠).{0,8}$/u],
  [
    'Traditional Chinese',
    /^(?:請|麻煩)?(?:你|您)?(?:可以|能)?(?:幫我|給我|為我|替我)?(?:寫(?!下|到|進)|起草|撰寫|草擬|擬(?:一|寫)|翻譯|改寫)|^(?:請|麻煩)?(?:幫我|給我).{0,8}寫/u,
  ],
  [
    'Simplified Chinese',
    /^(?:请|麻烦)?(?:你|您)?(?:可以|能)?(?:帮我|给我|为我|替我)?(?:写(?!下|到|进)|起草|撰写|草拟|拟(?:一|写)|翻译|改写)|^(?:请|麻烦)?(?:帮我|给我).{0,8}写/u,
  ],
];

/** The language of a request for a text, or undefined for any other. */
export const asksForText = (text: string): TextLanguage | undefined => REQUESTS.find(([, asked]) => asked.test(text.trim()))?.[0];

const KINDS = new RegExp(`(?<!\\p{L})${TEXT}(?!\\p{L})`, 'giu');
const VERBS = /^(?:please |can you |could you |i )?\p{Script=Latin}+/iu;

/** "Translate this: …" says itself what the text is made of. */
const WORKS_ON =
  /(?<!\p{L})(?:translate|rephrase|reword|rewrite|paraphrase|proof-?read|correct|polish|shorten|simplify|make this|übersetz\p{L}*|formulier\p{L}* .* um|tradui\p{L}*|reformul\p{L}*|tradu[zc]\p{L}*|riformul\p{L}*)(?!\p{L})|翻訳|번역|翻译|翻譯|改写|改寫/iu;
const FIRST_WORDS = 40;

/** Whether a request is only about words that come with it. */
export const worksOnText = (request: string): boolean => WORKS_ON.test(request.trim().slice(0, FIRST_WORDS));

/** What a text is to be about: neither that it is to be written, nor what kind of text it is. */
export const subjectOf = (request: string): string => request.trim().replace(VERBS, '').replace(KINDS, ' ').replace(/\s+/g, ' ').trim();

/** "Make it shorter", "a bit friendlier, please", "Kürzer", "in German": what somebody says of a text that was just written. */
const CHANGES = new RegExp(
  [
    `^(?:(?:and|now|ok(?:ay)?|great|good|nice|thanks?|thank you|but|please|can you|could you)[,.! ]+)*(?:(?:make|keep) (?:it|this|that|the ${TEXT})(?!\\p{L})|(?:(?:a (?:bit|little)|much|even) )?(?:short|long|friendli|nice|polit|warm|simpl|clear|funni|formal|casual)er(?!\\p{L})|(?:more|less|too) \\p{L}+[.! ]*(?:please)?[.! ]*$|(?:mention|leave out|sign (?:it|with)|rewrite|translate|shorten)(?!\\p{L})|(?:the same |that |this |it )?in (?:English|German|French|Spanish|Italian|Portuguese|Japanese|Korean|Chinese)(?!\\p{L}))`,
    '^(?:(?:und|jetzt|bitte|danke|gut|aber|mach(?:e|en sie)? (?:es|das|sie|ihn)|etwas|ein bisschen|noch|viel)[,.! ]+)*(?:kürzer|länger|freundlicher|förmlicher|lockerer|einfacher|höflicher|persönlicher|auf (?:deutsch|englisch|französisch|spanisch|italienisch))(?!\\p{L})',
    '^(?:(?:et|fais-le|rends-le|un peu)[, ]+)*plus (?:court|long|amical|formel|simple|poli)',
    '^(?:(?:y|hazlo|un poco)[, ]+)*más (?:cort|larg|amable|formal|simple|sencill)',
    "^(?:(?:e|rendilo|fallo|un po[’']?)[, ]+)*più (?:cort|brev|lung|amichevole|formale|semplice|gentile)",
    '^(?:(?:e|deixe|um pouco)[, ]+)*mais (?:curt|long|amigável|formal|simples|gentil)',
    '^もっと|^더 |^(?:再|更|短一|长一|長一)',
  ].join('|'),
  'iu',
);

export const changesText = (text: string): boolean => CHANGES.test(text.trim());
