import { expect, it } from 'vitest';
import { nameIn } from './names.ts';

it.each([
  ['Ana', 'Ana'],
  ["Hi, I'm Ana", 'Ana'],
  ['call me Ana, please', 'Ana'],
  ['Ana here', 'Ana'],
  ['  My name is  Ana María Ruiz. ', 'Ana María Ruiz'],
  ['It’s Ana!', 'Ana'],
  ['Hallo, ich heiße Jörg', 'Jörg'],
  ["O'Neil", "O'Neil"],
  ['Imran', 'Imran'],
  ['Heyward', 'Heyward'],
  ['Ana, but my friends say Anni', 'Ana, but my friends say Anni'],
  ['Hello!', 'Hello!'],
  ['李小龍', '李小龍'],
])('hears in "%s" the name "%s"', (reply, name) => {
  expect(nameIn(reply)).toBe(name);
});
