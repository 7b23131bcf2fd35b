/*
 * Sorts one sentence about somebody's life into the section "work", "basics", "preferences" or
 * "people", or into none. Small pieces of pattern for counts, times, jobs and places are joined as
 * strings into a list of forms, which is compiled once when the module loads. The exported
 * function trims the end of the sentence and takes the first form that fits the whole of it. Then
 * checks for what is passing, unreal or about a person can still throw the result out. Nothing is
 * kept between calls, and the order of the forms decides where a sentence goes that fits several.
 */
import { NUMBER, WEEKDAY } from '../language/date-words.ts';
import { isFirstName } from '../people/first-names.ts';
import { FIRM, FOOD, GAME, JOB, KIN, type SectionKey, SPOKEN, SUBJECT, TRAIT, UNREAL } from './fact-forms.ts';
import { isForNow } from './remembered.ts';

/**
 * Tells what people say of their own lives in plain words by what shows that it lasts: that it has been so for years, comes back
 * each week, or is what they like or never do.
 */

/** Patterns that know all letters take long to prepare. */
const WORD = '[^\\s,;:]+';
/**
 * How many there are of something, in digits or words: "a family of 5", "we keep 30 sheep". A bare
 * plural has no such word and needs a form of its own.
 */
const SOME = `(?:an?|my own|our own|a few|some|\\d+|${NUMBER}|(?:twen|thir|for|fif)ty)`;
/**
 * Stands last in each form that uses it, so the sentence has to end with the time. "For almost 12
 * years" fits, with "almost" as the optional word, while "for 3 weeks" is too short to count. A
 * year after "since" needs four digits.
 */
const FOR_YEARS = `(?:for (?:${WORD} )?(?:\\d+|${NUMBER}|twenty|thirty|forty|many) years|since (?:\\d{4}|we got married|(?:i|we) (?:left|moved) .+|i was ${WORD}|childhood|school|college|uni(?:versity)?)|all my life)`;
/**
 * The plural, or the part of the day, is what makes it a habit: "Mondays" and "Monday mornings"
 * fit, but "Monday" alone may be a single date and doesn't.
 */
const EACH_DAY = `${WEEKDAY}(?:s| (?:mornings|afternoons|evenings|nights))`;
/**
 * Tells a habit from an appointment. "Every other week" and "on Mondays and Friday evenings" fit,
 * "on Monday" doesn't. After "and" or "or", the second day must be a repeated one, too.
 */
const AGAIN = `(?:(?:every|each) (?:(?:other|second) )?(?:day|week|weekend|morning|evening|night|${WEEKDAY})|on (?:${EACH_DAY}|weekdays)(?: (?:and|or) ${EACH_DAY})?|at weekends|during the week)`;
/**
 * "Never" and "don't" are in here because not doing something each week is as lasting as doing it.
 * The apostrophe may be straight or curly, but it can't be left out.
 */
const OFTEN = "(?:always|never|only|usually|mostly|don['’]t)";
/** What weeks are made of. Who dances around the truth every day does that, too, but nobody wants to read it. */
const ROUTINE = `(?:work|start|finish|get up|wake up|commute|cycle|walk|train|teach|sing|go (?:swimming|running|to (?:the )?(?:church|club|gym|market|mosque|pool|synagogue|temple))|(?:catch|get|take) the .+ (?:bus|ferry|train|tram)|do the school run|have (?:choir|physio|rehearsals?|training|an? ${WORD} (?:class|course|lesson))|(?:open|close|shut)(?= (?:at|on|every))|(?:pick|drop|take|bring|collect) (?:up )?(?:my|our|the) (?:kids|children|boys|girls|dogs?|${WORD} to (?:the )?${WORD}|bus|train))`;
/** What somebody always does, or never, is their way of doing it. */
const WAY = '(?:book|buy|cook|drink|drive|eat|fly|sit|sleep|take|travel|wear)';
const HOUSE = '(?:flat|house|cottage|bungalow|houseboat|caravan|farmhouse)';
/**
 * Plurals only, as they follow a count: "we keep 12 hens". One more word may stand between the
 * two, as in "12 brown hens".
 */
const ANIMALS = '(?:alpacas|bees|chickens|cows|donkeys|ducks|geese|goats|hens|horses|pigeons|pigs|sheep)';
const ILLNESS = '(?:arthritis|asthma|(?:type [12] )?diabetes|epilepsy|hay fever|migraines|tinnitus|a bad (?:back|hip|knee|shoulder))';
/**
 * Adds to the languages those nationalities that need a word of their own. SPOKEN is put inside a
 * group wherever it is used, which keeps its alternatives from splitting the rest of a pattern.
 */
const NATION = `(?:${SPOKEN}|american|australian|austrian|belgian|brazilian|british|canadian|egyptian|indian|mexican|nigerian|scottish|swiss)`;
const WHERE = '(?: (?:at|behind|by|in|near|on|outside|with) .+)?';
/** Of these, everybody complains, or they only point at something. */
const NO_KIND =
  'all|both|new|how|it|its|some|such|that|the|these|this|those|to|us|what|when|where|my|your|his|her|our|their|people|others|meetings?|mornings|evenings?|weekends|holidays|mondays|something|anything|nothing|everything|being|having|doing|waiting|working';
/** A kind of thing, and not the one before them */
const KIND = `(?:being ${WORD}ed(?: .+)?|${FOOD}|${GAME}|coffee|tea|wine|beer|art|history|jazz|music|opera|photography|poetry|theatre|(?!(?:${NO_KIND})\\b)(?:${WORD}ing|(?:${WORD} )?(?!\\S+(?:ss|days|times)\\b)${WORD}s))`;

/**
 * Words that point at something particular, or begin another kind of sentence. It is a bare list,
 * to be used in a group with a word boundary after it: that way "an" is refused, but "antique
 * clocks" gets through.
 */
const ANY_DETERMINER =
  'all|an?|another|any|both|each|every|her|his|its?|me|my|no|one|our|some|such|that|the|their|them|these|this|those|us|your?|him|as|always|sometimes|perhaps';
/** What people do for a living or for fun, where it is done to nothing in particular: "I sell candles", but not "I sell the car" */
const ACTIVITY =
  '(?:sell|make|build|repair|mend|fix|restore|teach|coach|train|fly|keep|breed|grow|rear|paint|play|write|read|knit|sew|bake|brew|collect|edit|translate|photograph|foster|ride|sail|race|climb)';
/** What everybody makes, keeps or plays now and then */
const IDLE = 'excuses|friends|games|hours|jokes|lists|mails|messages|mistakes|notes|plans|secrets|tabs|things|trains|ways';
const SUBSTANCE = 'beer|cheese|cider|clothes|code|fiction|furniture|honey|jam|jewellery|music|non-fiction|poetry|pottery|wine|year \\d+';
const MANY = `(?:a lot|(?:(?!(?:${ANY_DETERMINER})\\b)[a-z-]+ ){0,2}(?:${SUBSTANCE}|(?!(?:${ANY_DETERMINER}|${IDLE})\\b)[a-z]{3,}[^s\\W]s))(?: (?:and|at|by|for|from|in|of|on|online|with)(?: ${WORD}){0,5})?`;
/** Whom people lead */
const GROUP = `(?:${WORD} ){0,2}(?:band|beavers|brownies|children|choir|class|club|cubs|group|guides|kids|kitchen|library|post office|pupils|scouts|side|squad|students|team|under[ -]\\d+s?(?: ${GAME})?|ward|${FIRM})`;
/**
 * The first kind has to end the sentence, so that "church" isn't read out of "the church fair".
 * The second has "local", "city" or the like before it and may go on: "for the local newspaper as
 * an editor".
 */
const EMPLOYER =
  '(?:(?:army|bank|church|council|government|navy|nhs|police|post office|railway|university)(?! ?\\w)|(?:(?:local|city|county|national) )(?:council|government|hospital|newspaper|paper|police|school|zoo))';

const HAVE = "(?:['’]ve| have)";
const AM = "(?:['’]?m| am)";
const FORMS = (
  [
    ['work', `(?:i|we)${HAVE} (?:been an? (?:${WORD} )?${JOB}|worked (?:as|at|for|in|with)|taught)\\b.* ${FOR_YEARS}`],
    [
      'basics',
      `(?:i|we)${HAVE} (?:(?:lived|been) (?:alone|at|here|in|near|on|with)|played|kept|owned|had (?:(?:my|our) own|${ILLNESS})|been (?:married|divorced|single|sober|${TRAIT}))\\b.* ${FOR_YEARS}`,
    ],
    ['work', `${WEEKDAY}s?(?: and ${WEEKDAY}s?)? (?:is|are) (?:my|our) days? off`],
    ['work', `(?:my|our) days? off (?:is|are) (?:on )?${WEEKDAY}s?(?: and ${WEEKDAY}s?)?`],
    ['basics', `(?:i|we) (?:${OFTEN} )?${ROUTINE}(?: .+)? ${AGAIN}(?: (?:for|at|from|in) .+)?`],
    ['basics', `(?:on )?${EACH_DAY},? (?:i|we)(?: ${OFTEN})? ${ROUTINE}(?: .+)?`],
    ['work', `(?:(?:i|we)['’](?:m|re)|i am|we are) (?:always )?(?:off|closed|open|in the office) ${AGAIN}`],
    ['work', `i (?:${OFTEN} )?work (?:only )?(?:mornings|afternoons|evenings|weekends)`],
    [
      'work',
      `i work (?:in|at|for|on) an? (?!(?:bad|better|bit|bubble|day|few|good|hurry|lot|mess|minute|moment|plan|rush|slide|way|while)\\b)${WORD}(?: ${WORD}){0,6}`,
    ],
    ['work', `i work (?:at|for|in) the ${EMPLOYER}(?: (?:in|as) .+)?`],
    ['work', `i work ${WEEKDAY}s?(?: (?:to|till|until|and) ${WEEKDAY}s?)`],
    ['work', `i (?:coach|lead|manage|run|teach|train|look after) (?:an?|the|our|\\d+) ${GROUP}${WHERE}`],
    ['basics', `i ${ACTIVITY} ${MANY}`],
    [
      'basics',
      `i${HAVE} been (?:coaching|driving|farming|fostering|keeping|making|painting|playing|running|selling|singing|teaching) .+ ${FOR_YEARS}`,
    ],
    ['basics', `i do (?:yoga|pilates|judo|karate|ballet|tai chi|pottery|a lot of (?!overtime)${WORD}ing)${WHERE}`],
    ['work', `i (?:work|do) (?:night |day |early |late )?shifts${WHERE}`],
    ['work', `i work with ${MANY}`],
    ['basics', `i${AM} (?:married|engaged) to (?<name>${WORD})`],
    ['basics', `i${AM} an? (?:grand)?(?:mother|father|mum|mom|dad|ma|pa) of ${SOME}`],
    ['basics', `i${AM} the (?:eldest|oldest|youngest|middle one) of ${SOME}`],
    ['basics', `we(?:['’]re| are) a family of ${SOME}`],
    [
      'basics',
      `i${AM} (?:on the (?:${WORD} ){0,2}(?:board|committee|council)|the (?:captain|chair(?:man|woman|person)?|coach|goalkeeper|secretary|treasurer) (?:at|for|of) .+)`,
    ],
    ['basics', 'i (?:need|wear) (?:glasses|hearing aids?|contact lenses|a hearing aid)(?: (?:for|to) .+)?'],
    ['basics', `(?:i|we) (?:moved|came) (?:here )?from (?<name>${WORD}) (?:in \\d{4}|when (?:i|we) .+)`],
    [
      'basics',
      `i${AM} (?:learning (?:to \\w+|${SPOKEN})|training for (?:an?|the) ${WORD}(?: ${WORD}){0,2}|doing an? (?:${WORD} )?(?:course|degree|phd|apprenticeship)(?: in .+)?)`,
    ],
    ['basics', `i${AM} up (?:at|by|before) ${WORD}(?: ${WORD})? ${AGAIN}`],
    ['basics', `i (?:go to|go) .+ (?:once|twice|\\w+ times) a (?:week|month)`],
    [
      'people',
      `(?:my|our) (?:${WORD} )?(?:kids|children|sons|daughters|girls|boys|twins|dogs|cats|parents|brothers|sisters) are (?:called )?(?<name>${WORD})(?: and ${WORD})?`,
    ],
    ['work', `i drive an? (?:ambulance|bus|lorry|taxi|tractor|tram|truck|van)(?: (?:in|for) (?:the )?${WORD})?`],
    ['work', `i${AM} (?:studying|training to be) (?:${SUBJECT}|medicine|engineering|architecture|nursing|an? ${JOB})${WHERE}`],
    ['preferences', `i (?:always|never) ${WAY} [^,;]+`],
    [
      'preferences',
      `i (?:(?:really|absolutely|just) )?(?:hate|love|like|enjoy|prefer|dislike|can['’]?t (?:stand|bear)|don['’]?t like) ${KIND}`,
    ],
    ['preferences', `i${HAVE} (?:never liked|always (?:loved|hated)) ${KIND}`],
    ['preferences', `i${AM} (?:(?:really|very) )?(?:scared|afraid|terrified|fond) of ${KIND}`],
    ['preferences', `i${AM} (?:(?:really|very) )?into ${KIND}`],
    [
      'preferences',
      'i (?:drink|have|like|take) my (?:coffee|eggs|steak|tea|toast) (?:black|white|strong|weak|sweet|hot|cold|iced|rare|well done|soft|hard|with(?:out)? [^,;]+)',
    ],
    ['preferences', `my favou?rite (?!(?:bit|day|moment|one|part|person|thing)\\b)${WORD}(?: ${WORD})? (?:is|are) (?:the )?[^,;]+`],
    ['basics', `(?:i|we)(?:${AM}| are| come) from (?<name>${WORD})(?: originally)?|i${AM} (?:half )?${NATION}`],
    ['basics', `my (?:first language|mother tongue) is (?:${SPOKEN})`],
    ['basics', `(?:i|we) (?:live|share) (?:in |on )?an? (?:${WORD} ){0,3}(?:village|town|farm|island|${HOUSE})${WHERE}`],
    ['basics', `(?:i|we) live (?:alone|on my own|by the sea|with my (?:${KIN}|parents|family)(?: .+)?|on the ${WORD} floor${WHERE})`],
    [
      'basics',
      `(?:i|we)(?:['’]ve got| (?:have|own|keep|rent|run)) ${SOME} (?:${WORD} )?(?:${ANIMALS}|allotment|boat|caravan|garden|greenhouse|orchard)(?: and .+)?${WHERE}`,
    ],
    ['work', `(?:i|we)(?:['’]ve got| (?:have|own|run)) ${SOME} (?:${WORD} )?${FIRM}${WHERE}`],
    ['basics', `i(?: have|['’]ve got) ${ILLNESS}`],
    [
      'basics',
      `i${AM} (?:not )?(?:a bit |nearly |half )?(?:an? )?(?:single (?:mum|mom|dad|mother|father|parent)|divorced|widow(?:ed|er)?|retired|self-employed|short-sighted|deaf(?: in .+)?|(?:morning|night|dog|cat) person|night owl)`,
    ],
    [
      'basics',
      `(?:i|we)(?:${HAVE})? (?:retired|got married|got divorced|(?:quit|stopped|gave up) (?:smoking|drinking|alcohol|meat))(?: (?:from|in) .+)?`,
    ],
    ['basics', `i(?:${AM}| sing| play| dance) (?:${WORD} ){0,3}in (?:an?|the) (?:${WORD} )?(?:band|choir|orchestra|quartet|theatre group)`],
    ['basics', `(?:i|we) (?:don['’]t|never|do not) (?:drink|smoke|drive|swim|fly|own an? ${WORD})(?: alcohol| at night| any ?more)?`],
    ['basics', "i can['’]?t (?:swim|cook|drive at night|ride a bike)"],
    ['people', `i (?:look after|care for) my (?:${WORD} )?(?:${KIN})`],
  ] as const
).map(([section, pattern]): readonly [SectionKey, RegExp] => [section, new RegExp(`^(?:${pattern})$`, 'i')]);

/** What holds for a while, or for what only those know who were there */
const FOR_A_WHILE =
  /\b(?:today|tonight|tomorrow|yesterday|now|right now|at the moment|until|till|soon|(?:this|next) \w+|in (?:an?|the|my) (?:dream|film|game|novel|race|story)|that|these|those|it|them|you|your)\b/i;

/** "My day off is Wednesday" */
const DAY_OFF = new RegExp(`${WEEKDAY}(?= is my day off)|(?<=days? off (?:is|are) (?:on )?)${WEEKDAY}.*`, 'i');

/** To which part of what Zelu knows about the user a sentence belongs that tells of their life, or nothing. */
export function sectionOfPlain(sentence: string): SectionKey | undefined {
  const text = sentence.replace(/[\s.!]+$/, '');
  // When no form fits, the empty list leaves the section undefined, and that is returned whatever
  // the checks below say.
  const [section] =
    FORMS.find(([, pattern]) => {
      const found = pattern.exec(text);
      return found !== null && !/^\p{Ll}/u.test(found.groups?.name ?? '');
    }) ?? [];
  // "I love Thomas" is for nobody else to read.
  const isOfSomebody = section === 'preferences' && isFirstName(text.split(' ').at(-1) ?? '');
  const isLasting = !FOR_A_WHILE.test(text) && !isForNow(text.replace(DAY_OFF, '')) && !UNREAL.test(text);
  return isLasting && !isOfSomebody ? section : undefined;
}
