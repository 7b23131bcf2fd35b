/**
 * What people promise each other and ask of each other, found in recognised speech: small letters without punctuation,
 * one text for each stretch between pauses.
 */

const OPENING = /(?:^|\s)(i will|i['’]ll|we need to|can you(?: please)?|please)\s+/gu;
const PROMISE = /^i\b/;
const FILLERS = /^(?:(?:also|just|then|now|really|definitely|certainly|quickly|probably|maybe|please)\s+)+/u;
/** Where another sentence begins. */
const NEXT_SENTENCE =
  /\s(?:and|but|so|because|then|or|if|when|while|okay)\s+(?:then\s+)?(?:i|we|you|he|she|it|they|that|there|this|what|let|everybody|everyone)(?:['’]\w+)?\s.*$/u;
const ENDING = /(?:\s+(?:please|thanks|thank you|okay|all right|right|then|for me|you know))+$/u;
/** What is said this way and leaves nothing to do. */
const IDLE =
  /^(?:not|never|be|see|say|think|admit|guess|believe|imagine|hear|remember|repeat|explain|understand|know|wait|hold|stop|continue|excuse|forgive|sit|listen|go (?:on|ahead|first|back)|come (?:in|on|back)|have (?:a|to)|let (?:me|us|you know)|tell (?:me|us|you)|show you|do (?:it|that|this|so)|take (?:a|your) (?:seat|look|time)|talk|speak|keep in mind|bear with|note|try)(?!\p{L})/u;
const AGREEMENT = /^(?:(?:yes|yeah|yep|sure|okay|ok|of course|all right|alright|fine|no problem|absolutely|good|great)\s+)+/u;
const FEWEST_WORDS = 2;

/**
 * The things to do in what somebody said, each in their words. `before` is what was said just before it:
 * "yes i will call him" only agrees to what was asked there.
 */
export function requestsIn(words: string, before = ''): string[] {
  const text = words.toLowerCase().replace(/\s+/g, ' ').trim();
  const openings = [...text.matchAll(OPENING)];
  const isAnswer = AGREEMENT.test(text) && requestsIn(before).length > 0;
  return openings.flatMap(({ 0: opening, 1: kind = '', index }, number) => {
    if (isAnswer && PROMISE.test(kind)) return [];
    // The user's own terms keep their capitals.
    const said = words
      .replace(/\s+/g, ' ')
      .trim()
      .slice(index + opening.length, openings[number + 1]?.index);
    const task = said
      .replace(FILLERS, '')
      .replace(NEXT_SENTENCE, '')
      .replace(/\s+(?:and|but|so|or)$/u, '')
      .replace(ENDING, '');
    return IDLE.test(task) || task.split(' ').length < FEWEST_WORDS ? [] : [task];
  });
}
