/*
 * Checks that `nameIn` strips greetings, introductions and courtesies around a name in several
 * languages, and otherwise returns the reply as it stands.
 */
import { expect, it } from 'vitest';
import { nameIn } from './names.ts';

// Some names begin like an introduction or greeting: "Imran" and "Heyward" stay whole because a
// blank or sign must follow those words. "Hello!" would leave nothing, so the whole reply comes
// back.
it.each([
  ['Ana', 'Ana'],
  ["Hi, I'm Ana", 'Ana'],
  ['call me Ana, please', 'Ana'],
  ['Ana here', 'Ana'],
  ['Hello, I’m Ana Ruiz, nice to meet you', 'Ana Ruiz'],
  ['Ana. Nice to meet you too!', 'Ana'],
  ['Ich bin Jörg, freut mich', 'Jörg'],
  ['Prazer', 'Prazer'],
  ['  My name is  Ana María Ruiz. ', 'Ana María Ruiz'],
  ['It’s Ana!', 'Ana'],
  ['Hallo, ich heiße Jörg', 'Jörg'],
  ["O'Neil", "O'Neil"],
  ['Imran', 'Imran'],
  ['Heyward', 'Heyward'],
  ['Ana, but my friends say Anni', 'Ana, but my friends say Anni'],
  ['Hello!', 'Hello!'],
  ['¡Hola!', '¡Hola!'],
  ['Hola, me llamo Lucía', 'Lucía'],
  ['Bonjour, je m’appelle Zoé', 'Zoé'],
  ['Mi chiamo Sofia, grazie', 'Sofia'],
  ['Oi, eu sou a Bia', 'Bia'],
  ['Sonia', 'Sonia'],
  ['はじめまして、田中と申します。', '田中'],
  ['はるかです', 'はるか'],
  ['저는 민준입니다', '민준'],
  ['지우예요', '지우'],
  ['你好，我叫王芳。', '王芳'],
  ['叫我小李就好', '小李'],
  ['李小龍', '李小龍'],
])('hears in "%s" the name "%s"', (reply, name) => {
  expect(nameIn(reply)).toBe(name);
});
