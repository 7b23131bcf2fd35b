/** When something takes place, as the line below it says first: "At 9:00 am, with Ben.", "Tomorrow, all day." */
const WHEN = /^(?:.*? )?(?:all day|at \d+:\d\d [ap]m)(?=[,.])/i;
/** Home shows it on the next day, too. The name of the day follows. */
const TOMORROW = /^Tomorrow, (?=\w+day,)/;
/** Days keep their capital. */
const LITTLE_WORD = /^(?:At|All|Tomorrow)\b/;

/** What a quote or a list names. Where that comes from stands in the result itself. */
function thingsIn(block: string): string[] {
  if (!block.startsWith('> ')) return block.split(/^- /m).flatMap((line) => line.trim() || []);
  const lines = block.split(/ *\n/).map((line) => line.replace(/^> /, ''));
  const [first = '', ...others] = lines.slice(0, -1);
  const [when] = WHEN.exec(lines.at(-1) ?? '') ?? [];
  if (!when) return [first, ...others];
  const more = others.length > 0 ? ` (+${others.length})` : '';
  return [`${first}${more} ${when.replace(TOMORROW, '').replace(LITTLE_WORD, (word) => word.toLowerCase())}`];
}

/**
 * What a routine has told, for the line or two that home has for it: "Standup at 9:00 am · Lunch at 12:00 pm". It stays Markdown,
 * but has no lists and quotes, whose lines would run into each other.
 */
export const atAGlance = (markdown: string): string =>
  markdown
    .replace(/<\/?quote>/g, '')
    .split('\n\n')
    .flatMap(thingsIn)
    .join(' · ')
    .replaceAll(': · ', ': ');
