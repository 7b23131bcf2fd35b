import { expect, it } from 'vitest';
import { readReply } from './read-reply.ts';

const cases: Readonly<Record<string, [reply: string, ...facts: string[]]>> = {
  'a list under headings': [
    '## Work\n- Works for Northwind\n- Leads a team of four\n\n## People around you\n* Ana is her **sister**',
    'Work: Works for Northwind',
    'Work: Leads a team of four',
    'People around you: Ana is her sister',
  ],
  'plain lines': ['Lives in Porto\nPlays the cello', ': Lives in Porto', ': Plays the cello'],
  'what an AI says around it': [
    'Sure! Here is what I know about you:\n\n**Basics**\n1. Lives in Porto\n\nWould you like me to add more?\nLet me know if anything is wrong.',
    'Basics: Lives in Porto',
  ],
  'a block of code': ['```markdown\n# Notes\n- Flies without luggage\n```', 'Notes: Flies without luggage'],
  'lists within lists': ['- Children:\n  - Ana\n  - Tom\n- Lives in Porto', ': Children: Ana', ': Children: Tom', ': Lives in Porto'],
  'items that run on': ['- Prefers short answers\n  to long ones\n- Reads a lot', ': Prefers short answers to long ones', ': Reads a lot'],
  'an AI that knows nothing': ["I don't have any stored information about you."],
  'marks within a line': [
    '- Reads *Emma* in `EPUB` on [her blog](https://ada.example), and counts 2*3*4 in snake_case\\!',
    ': Reads Emma in EPUB on her blog, and counts 2*3*4 in snake_case!',
  ],
  'empty headings': [
    "## Basics\n- None\n\n## Work\n- No other information.\n- *N/A*\n\n## People\n(none mentioned)\n- Children: not specified\n\n## Notes\nThere's nothing stored about you yet.",
  ],
  'what is told by "no"': [
    '- No nuts\n- No children\n- Notes in green ink\n- None of her sisters drives\n- Nothing with gluten\n- No notes in meetings',
    ...[
      ': No nuts',
      ': No children',
      ': Notes in green ink',
      ': None of her sisters drives',
      ': Nothing with gluten',
      ': No notes in meetings',
    ],
  ],
  offers: [
    "- Lives in Porto\n- If you'd like, I can also export this as a file!\n- I can turn this into a profile.\n\nIf you want a shorter list, just say so.\n- If you call, he prefers mornings",
    ': Lives in Porto',
    ': If you call, he prefers mornings',
  ],
  'signs alone': ['- \n---\n- 12'],
};

it.each(Object.entries(cases))('reads %s', (_, [reply, ...facts]) => {
  expect(readReply(reply).map(({ heading, text }) => `${heading}: ${text}`)).toEqual(facts);
});

it.each(['- -', '- **', '- [a](', '- *a_', '- # ', '- `a', '- ', '# ', '#'])('takes no long time over a line that begins %j', (start) => {
  const begun = performance.now();
  const last = start.slice(2) || ' ';
  readReply(`${start}${last.repeat(20_000 / last.length)}x\u2028y`);
  expect(performance.now() - begun).toBeLessThan(1000);
});
