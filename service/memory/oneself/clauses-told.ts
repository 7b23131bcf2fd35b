/** The parts of a message of which each can tell something of its writer by itself. */

export interface ToldClause {
  readonly text: string;
  /** How it is joined to what stands before: "because", "also" */
  readonly joined: string;
  /** What the same message says right before and behind it. */
  readonly before: string;
  readonly after: string;
  readonly message: string;
}

/** What has a subject of its own, asks for something, or tells how its writer is without saying who */
const OPENING = [
  "(?:i|you|s?he|it|they|we|that|there|what|let)(?:['’]\\p{L}+)?|im|ive|its|lets|my|mine|our|your|the|this|when|where|who|which|why|how",
  "can(?:['’]?t)?|could|would|should|shall|do|don['’]?t|does|did|is|are|was|any|anything|never|no|not",
  'please|pls|thanks|sorry|help|add|book|find|give|keep|make|put|remind|tell|write',
  'allergic|vegetarian|vegan|been|live|work|grew|born|hate|love',
].join('|');
const JOINING = 'also|although|and|as|because|but|by the way|btw|cause|cos|coz|cuz|except|if|or|plus|since|so|then|though|unless';
const GOES_ON =
  "(?:i|we)(?:['’]\\p{L}+)?|im|ive|my|our|you|s?he|it|they|the|people|everybody|nobody|half|not one|what|can|do|please|remind|tell|still|want|have never|\\p{L}+['’]s|(?:at|for|in|on|with) (?:my|our|the) (?:\\p{L}+ ){1,2}(?:i|it|my|our|we)";
/** "The film that I'm in", "the first Thursday I've missed", "my boss says I'm late" */
const LEADING =
  '(?:best|each|every|first|last|next|only|worst) \\p{L}+|all|and|because|but|can|cos|could|did|do|guess|hope|how|if|know|like|maybe|no|ok|or|perhaps|reckons|said|says?|shall|should|since|so|suppose|than|that|the \\p{L}+|thinks?|thought|till|told \\p{L}+|until|what|when|where|whether|while|who|why|will|wish|would|yeah|yes';
const SELF = "im|i['’]m|ive|(?:i|we)['’]ve|i (?:always|can['’]?t|do|don['’]?t|drive|hate|live|never|work)";
const BORDER = new RegExp(
  [
    `(?:[,;:]|\\s[-–—]+|\\.{2,}|…|\\)|\\s?\\()\\s*(?=(?:(?:${JOINING}) )?(?:${OPENING})(?!\\p{L}))`,
    '\\s+(?=(?:so|but|because|cos|cuz|coz|if|unless|though|although)\\s)',
    `\\s+(?=(?:and|then|plus) (?:${GOES_ON})(?!\\p{L}))`,
    // Who types in a hurry sets no marks: "what do I buy i'm allergic to nuts"
    `(?<!(?<!\\p{L})(?:${LEADING}))\\s+(?=(?:${SELF})(?!\\p{L}))`,
  ].join('|'),
  'giu',
);

const LEAD =
  /^(?:(?:also|and|anyway|as|basically|because|btw|but|by the way|cause|cos|coz|cuz|fyi|hello|hey|hi|honestly|oh|ok(?:ay)?|plus|since|so|sorry|tbh|to be fair|well|yeah|yes)(?:[,.!:…]+\s*|\s+)|no[,.!:…]+\s*)+(?=\S)/iu;
const TRAIL = /(?:[\s,]+(?:btw|by the way|fyi|honestly|obviously|ok|please|pls|sadly|tbh|thanks|though|thx))*[\s.,;!…)(-]*$/iu;

const withoutEdges = (clause: string): string => clause.replace(LEAD, '').replace(TRAIL, '');

const partsOf = (sentence: string): string[] =>
  sentence
    .split(BORDER)
    .map((part) => part.trim())
    .filter((part) => /\p{L}/u.test(part));

/** Those of each sentence. */
export function clausesTold(sentences: readonly string[]): ToldClause[][] {
  const message = sentences.join(' ');
  const parts = sentences.map(partsOf);
  const all = parts.flat();
  let at = 0;
  return parts.map((own) =>
    own.map((part) => {
      const [before = '', after = ''] = [all[at - 1], all[at + 1]];
      at++;
      const joined =
        LEAD.exec(part)?.[0]
          .toLowerCase()
          .match(/\p{L}+/gu)
          ?.at(-1) ?? '';
      return { text: withoutEdges(part), joined, before, after, message };
    }),
  );
}
