import { sayInAll } from '../i18n/texts.ts';
import { withoutLead } from '../language/clauses.ts';
import { WEEKDAY } from '../language/date-words.ts';
import { isAsking } from '../language/language.ts';
import { fold } from '../language/stem.ts';
import { capitalized } from '../language/wording.ts';
import { isMostSpoken } from '../listening/everyday-words.ts';
import { isFirstName } from '../people/first-names.ts';
import { isForNow, NUISANCE } from './remembered.ts';

/** Tells what somebody says of themselves, in a few narrow forms. Wider ones take more wrong sentences than right ones. */

export type SectionKey = 'basics' | 'work' | 'people' | 'preferences' | 'notes';

export interface Relative {
  readonly relation: string;
  readonly name: string;
}

export interface PersonalFact {
  /** Of what there is only one: a second home contradicts the first. Empty for what there can be many of. */
  readonly only: string;
  readonly value: string;
  readonly section: SectionKey;
  /** How a sentence tells it that begins with "You" or "Your"; nothing for what no sentence needs. */
  readonly tells?: { readonly you: string } | { readonly your: string };
  /** Whether it can mean something else, so that only the user's own words say it: firms "move to" other programs. */
  readonly isUnsure?: boolean;
  /** Whom it names, who is close to the user. */
  readonly relative?: Relative;
}

/** Lines of the document, and those of other tools, speak of the user in many ways: "Lives in Porto". */
const WHO = '(?:(?:i|you|(?:the )?user|s?he) )?';
/** Of these, people have one at a time, and of all others maybe several. */
const ONLY_KIN = 'wife|husband|partner|other half|girlfriend|boyfriend|fianc[ée]e?|mother|father|mom|mum|mam|dad';
export const KIN = `${ONLY_KIN}|daughter|son|child|baby|sister|brother|grand(?:mother|father|ma|pa|dad|son|daughter)|gran|granny|nan|(?:step|foster )(?:son|daughter|child|mother|father|mum|dad|brother|sister)|aunt|uncle|niece|nephew|cousin`;
const ONLY_RELATIVE = `${ONLY_KIN}|boss`;
const PET = 'dog|puppy|cat|kitten|rabbit|horse|pony|parrot|budgie|hamster|guinea pig|tortoise|goat|donkey';
export const RELATIVE = `${KIN}|boss|${PET}|receptionist|assistant|deputy|secretary|supervisor|mentor|manager|landlord|landlady|neighbou?r|dentist|doctor|accountant|solicitor|lawyer|cleaner|nanny|childminder|flatmate|housemate|therapist|apprentice|colleague|(?:best |old )?friend|tenant|trainer|coach|teacher|student|pupil|godson|goddaughter`;
const IS_ONLY = new RegExp(`^(?:${ONLY_RELATIVE})$`);
const IS_KIN = new RegExp(`^(?:${KIN})$`);
const IS_PET = new RegExp(`^(?:${PET})$`);
const IS_RELATION = new RegExp(`^(?:${RELATIVE})$`, 'iu');
const MONTH = '(?:jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec)\\p{L}*';
const DAY = '\\d{1,2}(?:st|nd|rd|th)?';

/** Names begin with capitals, which tells "I live in Porto" from "I live in fear". */
const NAME =
  /^(?:the )?\p{Lu}[\p{L}\p{N}.'’&-]*(?:,? (?:\p{Lu}[\p{L}\p{N}.'’&-]*|\p{N}+|of|the|and|&|upon|on|am|de|da|do|del|la|le|du|van|von|der)){0,5}$/u;
/** Who works somewhere "on Saturdays" may have another place for the rest of the week. */
const ON_DAYS = new RegExp(`\\b${WEEKDAY}s?\\b`, 'i');
const LONGEST = 200;
/** "I prefer this version to the last one" holds only where it is said. */
const OF_THE_MOMENT = new RegExp(
  `\\b(?:this|that|these|those|it|them|ones?|mine|yours|${WEEKDAY}s?|the .+ (?:to|over) the|(?:the|your) (?:first|second|third|last|next|other|old|new|former|latter))\\b`,
  'i',
);
/** Whom somebody is allergic to, or prefers, nobody could tell later. */
const SOMEBODY = /^(?:her|him|his|their|you|your)(?!\p{L})/iu;
/** "My cat" would be Zelu's own, once a sentence says "you". */
const OF_THE_SPEAKER = /\b(?:I|me|my|mine|myself|we|us|our|ours)\b/;

const JOBS = `accountant actor actress analyst anaesthetist apprentice archivist architect artist author baker barber barista barrister beautician beekeeper biologist
  blacksmith boatbuilder bookbinder bookkeeper bookseller botanist brewer bricklayer builder butcher caretaker carer carpenter cashier chef chemist childminder cleaner
  clockmaker coach cobbler comedian composer conductor consultant cook courier curator dancer decorator dentist designer developer dietitian doctor dressmaker driver
  economist editor electrician engineer farmer farrier firefighter fisherman fishmonger florist forester gardener geologist glazier goldsmith gp greengrocer groundskeeper
  hairdresser headteacher historian housekeeper hygienist illustrator instructor interpreter jeweller joiner journalist judge lawyer lecturer librarian lifeguard locksmith
  luthier machinist magistrate mechanic midwife musician nanny notary nurse nutritionist officer optician organist osteopath painter paramedic paralegal pharmacist
  photographer physicist physio physiotherapist pilot plasterer plumber podiatrist porter postman potter priest printer producer programmer projectionist psychiatrist
  psychologist radiographer ranger realtor receptionist researcher roofer saddler sailor scaffolder scientist sculptor seamstress shepherd singer skipper soldier solicitor
  sonographer steward stonemason student stylist surgeon surveyor tailor teacher technician therapist tiler trainer translator tutor undertaker upholsterer vet vicar waiter
  waitress warden watchmaker welder winemaker worker writer zookeeper`;
/** "A long distance lorry driver", but not how well somebody drives */
const KIND_OF_JOB =
  "(?:(?!(?:an?|the|my|our|and|or|as|not|awful|bad|better|big|brilliant|careful|cautious|decent|dreadful|fast|good|great|happy|hopeless|horrible|keen|lazy|lousy|nervous|poor|rubbish|slow|terrible|true|useless|worse) )[^\\s,;:'’]+ ){0,3}";
export const JOB = `${KIND_OF_JOB}(?:${JOBS.split(/\s+/).join('|')})(?!['’a-z])`;
/** For whom anybody with that job works says nothing of them. */
const FOR_MANY = new RegExp(`(?<=^[Ii](?: am|['’]m) an? ${JOB}) for (?!an? |my |our |the )\\p{Ll}+(?: \\p{Ll}+)?$`, 'u');
/** "I'm a nurse for people", said of a dog, as "I'm a nurse" */
export const jobAlone = (line: string): string => line.replace(FOR_MANY, '');
/** With the place where it is done, any kind of it is a job and no joke: "a terrible driver" drives nowhere in particular. */
const JOB_SOMEWHERE = `(?:\\p{Ll}+ ){0,2}(?:${JOB}|assistant|coordinator|director|head|manager|secretary|supervisor)(?: of \\p{Ll}+)?`;
/** "At St Bede's in Leeds", "of Brook College" */
const PLACE =
  "(?:the )?(?!(?:Christmas|Easter|New Year)(?!\\p{L}))\\p{Lu}[\\p{L}\\p{N}.'’&-]*(?: (?:\\p{Lu}[\\p{L}\\p{N}.'’&-]*|of|the|and|in|on|near))*";
/** Who does so does it for more than a day, where they name the place. */
const CARE =
  '(?:look after|manage|run|lead|maintain|coordinate|supervise) (?:all )?(?:the|an?) (?!(?:meeting|call|session|tour|talk|party|event)\\b)';
/** What a workshop does with many things */
const CRAFT =
  '(?:(?:make|build|buy|grow) and (?:mend|repair|restore|sell)|(?:breed|build|design|mend|renovate|repair|restore|train|translate|tune|upholster)(?: and (?:breed|mend|rent out|repair|restore|sell|train|tune))?)';
const OWN_PLACE =
  'allotment|bakery|bookshop|caf[ée]|clinic|farm|garage|office|practice|restaurant|salon|school|shop|stall|studio|surgery|workshop';
export const FOOD =
  'anchovies|aubergines?|beetroot|broccoli|cabbage|celery|cheese|chilli|coconut|coriander|cucumber|dill|eggs|fennel|fish|garlic|ginger|liquorice|liver|marzipan|meat|mushrooms|mustard|olives|onions|peppers|raisins|rhubarb|seafood|spinach|sprouts|tofu|tomatoes|tuna';
const INSTRUMENT =
  'accordion|bagpipes|banjo|(?:double )?bass|bassoon|cello|clarinet|cornet|drums|euphonium|fiddle|flute|(?:bass )?guitar|harmonica|harp|horn|mandolin|oboe|organ|piano|recorder|saxophone|trombone|trumpet|tuba|ukulele|viola|violin';
export const SPOKEN =
  'arabic|bengali|catalan|chinese|croatian|czech|danish|dutch|english|finnish|french|gaelic|german|greek|hebrew|hindi|hungarian|irish|italian|japanese|korean|mandarin|norwegian|persian|polish|portuguese|punjabi|romanian|russian|serbian|spanish|swedish|tamil|thai|turkish|ukrainian|urdu|vietnamese|welsh';
const TRAIT =
  'vegetarian|vegan|pescatarian|coeliac|celiac|diabetic|teetotal|left-handed|colou?r[ -]?blind|dyslexic|(?:lactose|gluten)[ -]intolerant|hard of hearing';
/** What Zelu writes before it, in any language. */
const ROLE = [...sayInAll('aboutYou.role', { role: '' })].map((label) => label.trim()).join('|');
const FAMILY =
  '(?:(?:twins|triplets)|(?:an?|one|two|three|four|five|[1-9]) (?:(?:little|small|young|grown-up) )?(?:kids?|child(?:ren)?|daughters?|sons?|boys|girls|dogs?|cats?|grandchildren))';
const SUBJECT =
  'art|biology|business studies|chemistry|computer science|cookery|dance|drama|economics|geography|history|latin|law|maths?|mathematics|music|philosophy|physics|pottery|swimming|woodwork|yoga';
const FIRM =
  '(?:small |little |tiny |family |mobile |community )?(?:bakery|bar|(?:[a-z]+ ){1,2}shop|bookshop|brewery|caf[ée]|coffee shop|farm|flower shop|gallery|garage|guest ?house|hairdresser’?s|hotel|kennels|nursery|pharmacy|pub|restaurant|salon|shop|vineyard|workshop)';
const GAME =
  'badminton|basketball|boules|bowls|bridge|chess|cricket|darts|football|golf|handball|hockey|netball|padel|rugby|soccer|squash|table tennis|tennis|volleyball';
const HOBBY = `(?:play (?:${GAME})|run|jog|box|bake|sing|dance|paint|knit|sew|swim|cycle|climb|row|sail|fence|volunteer|do (?:yoga|pilates|karate|judo|tai chi|ballet|pottery)|go (?:swimming|running|jogging|climbing|cycling|dancing|sailing|fishing|hiking|riding|bowling))`;
/** "Every Monday", "on Sunday mornings", but neither "on Monday" nor "at the weekend" */
const AGAIN = `(?:(?:every|each) (?:other |second )?(?:day|week|weekend|month|morning|evening|night|${WEEKDAY})(?: (?:morning|afternoon|evening|night))?|on (?:${WEEKDAY}s|${WEEKDAY} (?:mornings|afternoons|evenings|nights))|at weekends|(?:once|twice|three times) a (?:week|month))`;
/** "At the club", "in a choir" */
const WHERE = "(?: (?:in|at|for|with|to) (?:an?|the|my|our) [\\p{L}'’ -]{2,40}?)?";
/** What follows tells why, or more of the same. */
const MORE = '(?:,? (?:so|and|but|btw|by the way)(?!\\p{L}).*)?';
const AM = "(?:(?:i am|you are|(?:the )?user is|s?he is) |i['’]?m )";

interface Form {
  readonly pattern: RegExp;
  readonly isNamed?: boolean;
  /** What is done again and again can also be planned for once: "I play chess at the club on Friday" */
  readonly isHabit?: boolean;
  toFact(value: string, who: string): PersonalFact;
}

const form = (pattern: string, toFact: Form['toFact'], isNamed = false): Form => ({
  pattern: new RegExp(`^(?:${pattern})$`, 'iu'),
  isNamed,
  toFact,
});
const habit = (pattern: string, toFact: Form['toFact']): Form => ({ ...form(pattern, toFact), isHabit: true });

/** Capitals tell the name of a place from whatever else somebody is busy with. */
const cased = (pattern: string, before = '', who: 'you' | 'your' = 'you'): Form => ({
  pattern: new RegExp(`^(?:${pattern})$`, 'u'),
  isHabit: true,
  toFact: (value) => ({ only: '', value, section: 'work', tells: who === 'you' ? { you: before + value } : { your: before + value } }),
});

/** What a relative is or does for good: "My wife is a nurse", "My son Leo can't have milk" */
const OF_RELATIVES = `(?:${[
  `is (?:an? ${JOB}|(?:\\p{L}+ly )?allergic to|deaf|married|studying|${TRAIT}|in an? (?:care|nursing) home|\\d{1,2}(?: years old)?(?=[\\s.!]*$| (?:and|but|so)(?!\\p{L})))`,
  'lives (?:in|near|with|on)(?! (?:an? |the )?(?:bubble|dream|fear|hope|moment|past|world)(?!\\p{L}))',
  `works (?:as|at|away|for|from home|in|nights|shifts)|stud(?:ies|ied)|teaches|speaks|plays (?:the )?(?:${INSTRUMENT}|${GAME})|comes from|was born in`,
  "(?:can['’]?t|cannot|doesn['’]?t|does not|never) (?:eats?|drinks?|have)|has (?:asthma|diabetes|dementia|epilepsy)",
].join('|')})(?!\\p{L})`;

const REST = '(?:(?! (?:btw|by the way|so|but|and|because)(?!\\p{L}))[^,;])*';

const FORMS: readonly Form[] = [
  form(
    `(?:we |${WHO})(?:(?:now|currently|still) )?lives? in (?!(?:flat|room|apartment|unit|number|house) \\d)(?<value>.+?)(?: (?:now|since|with my) .*| now)?`,
    (value) => ({ only: 'home', value, section: 'basics', tells: { you: `live in ${value}` } }),
    true,
  ),
  form(
    `(?:i(?: am|['’]m)|we(?: are|['’]re)) based in (?<value>.+?)`,
    (value) => ({ only: 'home', value, section: 'basics', tells: { you: `are based in ${value}` } }),
    true,
  ),
  form(
    `(?:i|we)(?:['’]ve| have)? (?:just )?moved (?:from .+? )?to (?<value>.+?)(?: (?:in (?:${MONTH}|\\d{4})|with my .+|last \\p{L}+|.+ ago))?`,
    (value) => ({ only: 'home', value, section: 'basics', isUnsure: true }),
    true,
  ),
  form(
    `${WHO}(?:(?:now|currently|still) )?works? (?:for|at) (?!(?:christmas|easter|new year)(?!\\p{L}))(?<value>.+?)(?: (?:now|since|as) .*| now)?`,
    (value) => ({ only: 'employer', value, section: 'work', tells: { you: `work for ${value}` } }),
    true,
  ),
  form(`(?:my )?birthday(?: is|:)(?: on)?(?: the)? (?<value>(?:${DAY}(?: of)? ${MONTH}|${MONTH} ${DAY})(?:,? \\d{4})?)`, (value) => ({
    ...{ only: 'birthday', value, section: 'basics', tells: { your: `birthday is ${/ of /.test(value) ? 'the ' : ''}${value}` } },
  })),
  form(`i(?:['’]ll be| turn|['’]m turning) \\d+ on (?:the )?(?<value>${DAY}(?: of)? ${MONTH}|${MONTH} ${DAY})`, (value) => ({
    ...{ only: 'birthday', value, section: 'basics', tells: { your: `birthday is on ${/^\d+\p{L}/u.test(value) ? 'the ' : ''}${value}` } },
  })),
  form(
    `(?:my|our) (?<who>${RELATIVE})(?: is (?:called|named)|['’]s (?:called|named|name is)) (?<value>.+?)(?:(?:,? (?:and|but)|,) s?he(?:['’]s)? .*)?`,
    (value, who) => ({
      only: IS_ONLY.test(who) ? `name of ${who}` : '',
      value,
      section: 'people',
      tells: { your: `${who} is called ${value}` },
      relative: { relation: who, name: value },
    }),
    true,
  ),
  form(`(?:${WHO}(?:am|are|is) |i['’]m )?(?:\\p{L}+ly )?allergic to (?!${NUISANCE})(?<value>[^,;:]{2,60})`, (value) => ({
    ...{ only: '', value, section: 'basics', tells: { you: `are allergic to ${value}` } },
  })),
  form(`${WHO}prefers? (?<value>(?!to\\b|\\d)[^,;:]{1,60} (?:to|over) [^,;:]{1,60})`, (value) => ({
    ...{ only: '', value, section: 'preferences', tells: { you: `prefer ${value}` } },
  })),
  form(`${AM}(?:an? )?(?<value>${TRAIT})${MORE}`, (value) => ({ only: '', value, section: 'basics', tells: { you: `are ${value}` } })),
  form(
    `(?:${AM}|${WHO}works? as )(?<who>an?) (?<value>${JOB})(?: (?:at|for|in|from|by|on|with) (?!.*(?<!\\p{L})more (?:days?|weeks?|months?)).+)?${MORE}`,
    (value, who) => ({
      ...{ only: '', value, section: 'work', tells: { you: `are ${who} ${value}` } },
    }),
  ),
  cased(`(?:[Ii] am|[Ii]['’]m) (?<value>(?:an?|the) ${JOB_SOMEWHERE} (?:at|of|for|in|with) ${PLACE})`, 'are '),
  cased(`[Ii] (?<value>${CARE}[\\p{Ll}’' -]{3,40} (?:at|of|in) ${PLACE})`),
  cased(`[Ii] (?<value>work (?:in|on|at) (?:an?|the) [\\p{Ll}’' -]{3,40} (?:at|of|in|on) ${PLACE}(?: as an? [\\p{Ll} -]+)?)`),
  cased(`(?:[Mm]y|[Oo]ur) (?<value>(?:${OWN_PLACE}) is (?:in|on|at|near) ${PLACE})`, '', 'your'),
  cased(`[Ii] (?<value>${CRAFT} (?!mistakes|friends|plans|notes|lists|jokes|excuses|things)\\p{Ll}{3,}s)`),
  cased('[Ii] (?<value>work (?:nights|night shifts|shifts|part[ -]time|from home|freelance))'),
  form(`i (?:really |absolutely )?(?:hate|can['’]?t stand|love|don['’]?t like|dislike) (?<value>${FOOD})`, (value) => ({
    ...{ only: '', value, section: 'preferences' },
  })),
  form(
    `${WHO}(?:do not|don['’]?t|can['’]?t|cannot|never) (?:eat (?!much|anything|enough|well|proper|any|that|this|a lot)(?<value>\\p{L}+(?: (?:or|and) \\p{L}+)?))(?: any ?more)?${MORE}`,
    (value) => ({
      ...{ only: '', value, section: 'preferences', tells: { you: `don’t eat ${value}` } },
    }),
  ),
  form(`${WHO}plays? (?:the )?(?<value>${INSTRUMENT})(?: in .+)?${MORE}`, (value) => ({
    ...{ only: '', value, section: 'basics', tells: { you: `play the ${value}` } },
  })),
  form(`${WHO}speaks? (?:fluent )?(?<value>(?:${SPOKEN})(?:(?:,| and|, and) (?:${SPOKEN}))*)${MORE}`, (value) => ({
    ...{ only: '', value, section: 'basics', tells: { you: `speak ${value}` } },
  })),
  form(`(?:i|we)(?:['’]ve got| have(?: got)?) (?<value>${FAMILY}(?: and ${FAMILY})?)`, (value) => ({
    ...{ only: '', value, section: 'people', tells: { you: `have ${value}` } },
  })),
  form(
    `(?:i|we)(?:['’]ve got| have(?: got)?| got) an? (?:\\p{L}+ )?(?<who>${PET}) (?:called|named) (?<value>\\p{L}+)(?:,? (?:and|who|but|last) .*)?`,
    (value, who) => ({
      ...{ only: '', value, section: 'people', tells: { your: `${who} is called ${value}` } },
      relative: { relation: who, name: value },
    }),
    true,
  ),
  form(`${AM}(?<value>[1-9]\\d)(?: years old)?`, (value) => ({ only: 'age', value, section: 'basics', tells: { you: `are ${value}` } })),
  form('i (?<value>(?!know )\\p{L}+ [^,;:]{2,40} for a living)(?:,? (?:and|but) .*)?', (value) => ({
    ...{ only: '', value, section: 'work', tells: { you: value } },
  })),
  habit(`i teach (?<value>(?:${SUBJECT})(?: and (?:${SUBJECT}))?)${WHERE}`, (value) => ({
    ...{ only: '', value, section: 'work', tells: { you: `teach ${value}` } },
  })),
  habit(`i (?<who>run|own) (?<value>(?:an?|my own) ${FIRM})${WHERE}(?: in \\p{Lu}\\p{L}+)?`, (value, who) => ({
    ...{ only: '', value, section: 'work', tells: { you: `${who} ${value}` } },
  })),
  habit(`i (?<value>play (?:${GAME})|${HOBBY}${WHERE} ${AGAIN}|${HOBBY} ${AGAIN}${WHERE})(?:, (?:it|which|that) .*)?`, (value) => ({
    ...{ only: '', value, section: 'basics' },
  })),
  form(
    `${WHO}(?<who>grew up|was born|studied(?: \\p{L}+)?) in (?<value>.+?)`,
    (value, who) => ({ only: '', value, section: 'basics', tells: { you: `${who.replace('was', 'were')} in ${value}` } }),
    true,
  ),
  habit(`(?:my|our) (?<who>${RELATIVE}) (?<value>${OF_RELATIVES}${REST})`, (value, who) => ({
    ...{ only: '', value, section: 'people', tells: { your: `${who} ${value}` } },
  })),
  habit(`(?:my|our) (?<who>${RELATIVE}),? (?<value>\\p{L}+,? ${OF_RELATIVES}${REST})`, (value, who) => {
    const [name = ''] = value.split(/,? /, 1);
    return { only: '', value, section: 'people', tells: { your: `${who} ${value}` }, relative: { relation: who, name: capitalized(name) } };
  }),
  form(`(?:${ROLE}) ?(?<value>.+)`, (value) => ({ only: 'role', value, section: 'work' })),
];

/** Lines without any of these have none of the forms. */
const TELLING = new RegExp(
  `\\b(?:lives?|works?|is|has|can['’]?t|cannot|teaches|studies|comes|birthday|called|named?|allergic|prefers?|am|are|is|i['’]?m|eat|plays?|speaks?|have|['’]ve|grew|born|moved|studied|teach|run|own|every|each|on|living|weekends|a week|a month|turn|turning|hate|love|stand|like|dislike|look after|manage|lead|repair|restore|build|make|sell|grow|breed|tune|mend|maintain|supervise|coordinate|design|train|translate|upholster|bind|renovate)\\b|^(?:${ROLE})`,
  'i',
);

/** What is only thought of, or said in jest, holds in none of its clauses. */
export const UNREAL =
  /\b(?:if|unless|wish|imagine|suppose|pretend\p{L}*|dream\p{L}*|jok\p{L}+|kidding|lied?|used to|lol|haha\p{L}*)(?!\p{L})/iu;

/** "My aunt thinks that Tom is my brother": before what somebody only takes for true */
export const BELIEVED =
  '(?<!\\p{L})(?:assum(?:es?|ed|ing)|believ(?:es?|ed|ing)|convinced|guess(?:es|ed)?|reckon(?:s|ed)?|rumou?r|suppos(?:es?|ed)|sure|think(?:s|ing)?|thought|wonder(?:s|ed)?)(?!\\p{L})[^,.;!?]*';

/** Whether such a relation is one of family, and not of work or of a pet. */
export const isKin = (relation: string): boolean => IS_KIN.test(relation);
export const isPet = (relation: string): boolean => IS_PET.test(relation);
export const isRelation = (word: string): boolean => IS_RELATION.test(word);

/** Of whom a line tells what they are called: "My sister is called Ida" */
export const relativeIn = (line: string): Relative | undefined => readFact(line)?.relative;

/** What holds of somebody for longer than a day, by the verb that says it: "is a vet", "can't eat nuts", "lives in Porto" */
const LASTING = new RegExp(
  `^(?:(?:is|['’]s) (?:(?:an?|the) ${JOB}|allergic to|from|married|studying|${TRAIT})|works|lives|studies|teaches|speaks|plays|keeps|collects|comes from|grew up|was born|loves|hates|prefers|(?:never|always) \\p{L}+s|(?:can['’]t|cannot|doesn['’]t|does not) (?:eat|drink|have|stand|swim|drive|like))(?!\\p{L})`,
  'iu',
);

/** "Lorna can't swim for a month", "Lorna works until 12", but not "Lorna always works until 12" */
const FOR_A_WHILE =
  /(?<!\p{L})for (?:the next|the rest of the|\p{L}+|\d+)(?: few| couple of)? (?:days?|weeks?|fortnight|months?)(?! an? )(?!\p{L})|^(?!.*(?<!\p{L})(?:always|each|every|\p{L}+days)(?!\p{L})).* (?:till?|until) /iu;

/** What a sentence says outright of somebody for good, without what follows from it: "My sister Ida is a vet in Porto" */
export function saidOf(names: readonly string[], sentence: string): string | undefined {
  const [clause = ''] = withoutLead(sentence).split(/[,;]? (?=(?:and|but|so|because) )|[,;] /i);
  const about = fold(clause).replace(/^(?:my|our) \p{L}+ (?=\p{L})/u, '');
  const name = names.find((each) => about.startsWith(`${fold(each)} `));
  const said = name !== undefined && LASTING.test(about.slice(name.length + 1));
  return said &&
    !isAsking(sentence) &&
    !isForNow(clause) &&
    !FOR_A_WHILE.test(clause) &&
    !OF_THE_MOMENT.test(clause) &&
    !UNREAL.test(sentence)
    ? capitalized(withoutEnd(clause))
    : undefined;
}

const OF_OTHERS = new RegExp(`(?<!\\p{L})(?<of>\\p{L}+)['’]s (?<who>${RELATIVE}) (?<name>\\p{L}+)`, 'giu');

/** Whose relative a sentence calls somebody: "Ben's mum Ida is coming" */
export function relationIn(names: readonly string[], sentence: string): string | undefined {
  const found = [...sentence.matchAll(OF_OTHERS)].find(
    ({ groups: { of = '', name = '' } = {} }) =>
      names.some((each) => fold(each) === fold(name)) && (isFirstName(of) || (/^\p{Lu}/u.test(of) && !isMostSpoken(of))),
  );
  const { of = '', who = '' } = found?.groups ?? {};
  // "Mum's budgie Gerald" is nobody to have a page.
  return found && !isPet(who.toLowerCase()) ? `${capitalized(of)}’s ${who.toLowerCase()}` : undefined;
}

const withoutEnd = (sentence: string): string => sentence.replace(/[\s.!]+$/u, '');

/** What a line tells of the user, if it has one of the forms. */
export function readFact(line: string): PersonalFact | undefined {
  if (line.length > LONGEST || !TELLING.test(line)) return undefined;
  for (const { pattern, isNamed, isHabit, toFact } of FORMS) {
    const { value, who = '' } = pattern.exec(withoutEnd(line))?.groups ?? {};
    if (!value) continue;
    if (isHabit ? isForNow(line) : isNamed ? !NAME.test(value) || ON_DAYS.test(value) : OF_THE_MOMENT.test(value) || SOMEBODY.test(value))
      continue;
    const fact = toFact(value, who.toLowerCase());
    return OF_THE_SPEAKER.test(value) ? { ...fact, tells: undefined } : fact;
  }
  return undefined;
}
