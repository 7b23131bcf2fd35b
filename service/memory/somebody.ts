import { isMostSpoken } from '../listening/everyday-words.ts';
import { isFirstName } from '../people/first-names.ts';

/** Tells names of people from those of places, firms and things by what is said with them. */

const BODY_AND_KIN =
  'wife|husband|partner|girlfriend|boyfriend|son|daughter|child|children|kids?|baby|mum|mam|mom|dad|mother|father|parents|sister|brother|cousin|aunt|uncle|birthday|funeral|wedding|teacher|class|nap|tooth|teeth|bedtime|scan|face|voice|knees?|hair|glasses|surgery|handwriting';
/** Firms say, want and call, too. */
const DOES =
  'thinks?|thought|likes|loves|hates|reckons|slept|sleeps|snores|laughed|laughs|cried|cries|smiled|ate|eats|drank|sang|sings|swims|swam|rang|brought|lent|came round|made me|and (?:i|me)|hugged|blushed|died|married|retired|is (?:ill|pregnant|vegan|vegetarian|asleep|tired|married|engaged|allergic|diabetic)|has (?:a cold|a fever|asthma)|wants to \\p{L}+|was (?:ill|born|asleep|tired|crying)';
const LIVING = 'at|in|to|from|near|of|the|around';

/** A family calls nobody so whom another one knows, and what goes on there comes back for good reason. */
const KIN =
  /^(?:mum|mummy|mam|mama|nan|nana|nanny|gran|granny|grandma|grandpa|grandad|grandfather|grandmother|papa|papi|oma|opa|baba|babcia|abuel[ao]|mami|mutti|nonn[ao]|tata|vati|yiayia)$/i;
export const isFamilyName = (name: string): boolean => KIN.test(name);

/** Those whom everybody calls alike */
const RELATION =
  /(?<!\p{L})(?:mu[mn]m?y?|m[ao]m(?:my|a)?|mother|dad(?:dy)?|papa|father|parents|nana?|nanny|gran(?:ny|ma|pa|dad)?|grand(?:mother|father|parents)|opa|oma|aunt(?:ie|y)?|uncle|sister|brother|cousin|niece|nephew|wife|husband|son|daughter)(?:['’]?s)?(?!\p{L})/giu;

const IS_RELATION = new RegExp(`^${RELATION.source}$`, 'iu');
export const isRelative = (word: string): boolean => IS_RELATION.test(word);

/** What others say, without their relatives, who aren't the user's. */
export const withoutRelatives = (text: string): string => text.replace(RELATION, '–');

const OF_SOMEBODY = new RegExp(`(?<=\\p{L}['’]s )${RELATION.source}`, 'giu');
/** What users say themselves, without "Dev's mum", who isn't theirs either. */
export const withoutOthersRelatives = (text: string): string => text.replace(OF_SOMEBODY, '–');

/** "Nils came to the door with his hat off", "I showed Nils the plans. He laughed": nobody else is named in between, who could be meant. */
const pronounsAfter = (name: string): RegExp[] => {
  const named = `(?<!\\p{L}|(?:^|\\s)(?:${LIVING}) )${name}`;
  return [
    new RegExp(`${named} (?!(?:is|was) )(?:(?!(?:my|our|who|whose)(?!\\p{L}))\\p{Ll}+ ){1,10}(?:s?he|his|her)(?!\\p{L})`, 'u'),
    new RegExp(`${named}(?!\\p{L})[^\\p{Lu}.!?]*[.!?] (?:He|She|His|Her)(?!\\p{L})`, 'u'),
  ];
};

/** So many of the texts show it. */
const SHARE = 1 / 5;

/** Whether a name is that of a person, or of a pet. */
export function isSomebody(name: string, texts: readonly string[]): boolean {
  if (KIN.test(name)) return false;
  const signs = [
    `(?:mr|mrs|ms|miss|dr|sir|auntie|aunt|uncle|cousin)\\.? ${name}(?!\\p{L})`,
    `${name}(?:['’]s)? (?:(?:\\p{Ll}+|\\p{Ll}+['’]t) ){0,6}?\\p{Ll}+, s?he(?!\\p{L})`,
    `${name}['’]?s (?:${BODY_AND_KIN})(?!\\p{L})`,
    `${name} (?:(?:also|always|never|just|really) )?(?:${DOES})(?!\\p{L})`,
    // "Nils told me in the car that he wants to stop"
    `${name} (?:told|asked|promised|texted|rang|showed) (?:me|us) [^.!?]*?(?<!\\p{L})s?he(?!\\p{L})`,
    `${name} (?:beat|bet|dared|forgave|hit|kissed|missed|taught|woke) (?:me|us)(?!\\p{L})`,
    // "Nils has his hat on"
    `${name} (?:has|had|gets|got|took|takes|lost|wants|wears|left|forgot) (?:his|her)(?!\\p{L})`,
    `(?:wife|husband|partner|girlfriend|boyfriend|son|daughter|sister|brother|boss) is(?: called)? ${name}(?!\\p{L})`,
    `(?:me and|me or) ${name}(?!\\p{L})`,
    // "Thanks, Aga." "Did you read it, Aga?"
    `(?:thanks|thank you|hi|hey|hello|oh|sorry|you\\b[^.?!]*), ${name}[.?!]`,
  ].map((sign) => new RegExp(`(?<!\\p{L}|(?:^|\\s)(?:${LIVING}) )${sign}`, 'iu'));
  if (/^\p{Lu}/u.test(name)) signs.push(...pronounsAfter(name));
  // "Anna Lena"
  const isSecond = (text: string) => {
    const [, first = ''] = new RegExp(`(\\p{L}+) ${name}(?!\\p{L})`, 'iu').exec(text) ?? [];
    return isFirstName(first) && !isMostSpoken(first);
  };
  if (texts.filter(isSecond).length * 2 > texts.length) return true;
  return texts.filter((text) => signs.some((sign) => sign.test(text))).length >= texts.length * SHARE;
}

/** Whether what is said with a name tells that it is an animal's, though nobody calls it "my dog": "The vet says Pluto is too fat" */
export function isAnimal(name: string, texts: readonly string[]): boolean {
  const sign = new RegExp(
    `(?<!\\p{L})(?:vets? (?:(?!and )\\p{L}+ ){0,3}?${name}|${name}(?:['’]?s)? (?:(?:back|front|left|right|long|new) )?(?:bark(?:s|ed|ing)|basket|claws?|collar|fleas?|fur|hoo(?:f|ves)|kennel|leash|litter|paws?|purr(?:s|ed|ing)|tail|vet|wagged|whiskers)|(?:fleas?|tick) (?:from|off|on) ${name})(?!\\p{L})`,
    'iu',
  );
  return texts.some((text) => sign.test(text));
}
