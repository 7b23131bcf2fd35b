import { expect, it } from 'vitest';
import { withoutLetter } from './letters.ts';

it.each([
  ['Dear Zelu, remind me to buy wool. Kind regards, Helga', 'remind me to buy wool.'],
  ['Hello Zelu, it is me again. Remind me to buy wool. Many thanks!', 'Remind me to buy wool.'],
  ['On Friday, dear Zelu, I must buy wool. Your happy Helga', 'On Friday, I must buy wool.'],
  ['Dear Zelu,\n\nremind me to buy wool\n\nKind regards,\nHelga', 'remind me to buy wool'],
  ['Hello Zelu\nRemind me to buy wool.\nHelga', 'Remind me to buy wool.'],
  ['Dear Zelu,\nremind me to call\nAnna', 'remind me to call\nAnna'],
  ['Dear Zelu, remind me to call Anna. Friday', 'remind me to call Anna. Friday'],
  ['Dear Ada, come on Friday. Kind regards, Helga', 'Dear Ada, come on Friday. Kind regards, Helga'],
  ['Hello Zelu', 'Hello Zelu'],
])('reads what a letter to Zelu says: %s', (text, said) => {
  expect(withoutLetter(text)).toBe(said);
});
