/** What people say around their name, in the languages that write blanks between words. */
const GREETINGS =
  'hi|hello|hey|hallo|good (?:morning|afternoon|evening)|guten (?:morgen|tag|abend)|hola|buen[oa]s (?:d[ií]as|tardes|noches)|bonjour|bonsoir|salut|ciao|buongiorno|buonasera|salve|ol[aá]|oi|bo[am] (?:dia|tarde|noite)';
const INTRODUCTIONS = [
  "i['’]?m|i am|my name['’]?s|my name is|it['’]?s|call me|you can call me|just call me|please call me",
  'ich bin|ich hei(?:ß|ss)e|mein name ist|nenn mich',
  'me llamo|mi nombre es|soy|ll[aá]mame',
  "je m['’]appelle|je suis|mon nom est|appelez-moi|appelle-moi|moi,? c['’]est",
  'mi chiamo|il mio nome è|io sono|sono|chiamami',
  'me chamo|meu nome é|(?:eu )?sou(?: [ao])?|pode me chamar de|me chame de',
].join('|');
const BEFORE = new RegExp(`^¡?(?:(?:${GREETINGS})(?: there| zelu)?[\\s,.!]+)?(?:(?:and )?(?:${INTRODUCTIONS})\\s+)?`, 'iu');
const THANKS = "here|please|bitte|hier|thanks|thank you|danke|por favor|gracias|s['’]il vous pla[iî]t|merci|per favore|grazie|obrigad[oa]";
const PLEASURES = [
  "(?:it['’]?s )?(?:nice|good|great|lovely|pleased) to meet you(?: too)?",
  '(?:es )?freut mich|sch[öo]n,? dich kennenzulernen|mucho gusto|encantad[oa]|enchant[ée]e?|piacere(?: di conoscerti)?|(?:muito )?prazer',
].join('|');
const AFTER = new RegExp(`(?:[\\s,.!]+(?:${THANKS}|${PLEASURES}))*[\\s,.!]*$`, 'iu');
const GREETING = new RegExp(`^¡?(?:${GREETINGS})$`, 'iu');

/** Where the name stands between signs, and not between blanks. */
const WITHOUT_BLANKS = [
  /^(?:(?:こんにちは|はじめまして|初めまして)[、。！\s]*)?(?:(?:私|わたし|僕|ぼく)(?:の名前)?は)?(?<name>.+?)(?:と申します|といいます|と言います|と呼んでください|です)[。！\s]*$/u,
  /^(?:(?:안녕하세요|안녕)[,.!\s]*)?(?:(?:저는|나는|제 이름은|내 이름은)\s*)?(?<name>.+?)(?:이라고 합니다|라고 합니다|이라고 해요|라고 해요|이라고 불러\s?주세요|라고 불러\s?주세요|입니다|이에요|예요)[.!\s]*$/u,
  /^(?:(?:你好|您好|嗨)[，,。！!\s]*)?(?:我的名字是|我的名字叫|我叫|我是|叫我|請叫我|请叫我)(?<name>.+?)(?:就好|就行|吧)?[。！!\s]*$/u,
];

/** How somebody wants to be called who answers "What should I call you?". What isn't understood is taken as it stands. */
export function nameIn(reply: string): string {
  const whole = reply.replace(/\s+/g, ' ').trim();
  const between = WITHOUT_BLANKS.map((pattern) => pattern.exec(whole)?.groups?.name?.trim()).find(Boolean);
  if (between) return between;
  const name = whole.replace(BEFORE, '').replace(AFTER, '');
  return name && !GREETING.test(name) ? name : whole;
}
