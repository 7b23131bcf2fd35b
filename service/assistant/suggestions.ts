import { setOf } from '../language/phrases.ts';
import { plain, readSigns } from '../language/write-markdown.ts';

/** Numbered answers that a question comes with. Whoever writes "2" has written the second one. */

export const MOST_SUGGESTIONS = 3;

const CHOICE =
  /^(?:(?:the|number|no\.?|option|take|i(?:['’]d| would)? (?:take|like|choose)) )*(?<place>[1-3]|first|second|third|one|two|three)(?:st|nd|rd)?(?: (?:one|option))?(?:,? please)?[\s.!)]*$/i;
const PLACES = ['1 first one', '2 second two', '3 third three'].map(setOf);

export const listSuggestions = (suggestions: readonly string[]): string =>
  suggestions
    .slice(0, MOST_SUGGESTIONS)
    .map((each, place) => `${place + 1}. ${plain(each)}`)
    .join('\n');

/** Those of a message that the assistant has written. */
export const suggestionsIn = (text: string): string[] =>
  [...text.matchAll(/^\d\. (.+)$/gm)].map(([, suggestion = '']) => readSigns(suggestion));

/** The one that an answer names by its number. */
export function chosenFrom(suggestions: readonly string[], answer: string): string | undefined {
  const place = CHOICE.exec(answer.trim())?.groups?.place?.toLowerCase();
  return place && suggestions[PLACES.findIndex((words) => words.has(place))];
}
