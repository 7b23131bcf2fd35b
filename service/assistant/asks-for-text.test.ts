import { expect, it } from 'vitest';
import { asksForText, changesText } from './asks-for-text.ts';

it.each([
  ['Write an email to the landlord about the broken heating', 'English'],
  ['Could you please draft a short reply?', 'English'],
  ['Give me three ideas for a farewell present', 'English'],
  ['I need a speech for the wedding', 'English'],
  ['Sum up the workshop as an email', 'English'],
  ['Make this sound friendlier: no dogs allowed', 'English'],
  ['Schreib mir bitte eine Einladung zum Grillen', 'German'],
  ['Kannst du mir eine Mail an die Schule schreiben?', 'German'],
  ['Rédige un message pour les voisins', 'French'],
  ['Escríbeme un correo para el casero', 'Spanish'],
  ['Puoi scrivere un invito per la festa?', 'Italian'],
  ['Escreva uma mensagem para a escola', 'Portuguese'],
  ['大家さんへのメールを書いてください。', 'Japanese'],
  ['집주인에게 보낼 메일을 써 주세요', 'Korean'],
  ['帮我写一封给房东的邮件', 'Simplified Chinese'],
  ['請幫我寫一封給房東的郵件', 'Traditional Chinese'],
  // What is noted, put on a list or sent
  ['Write down that the gate code is 4711', undefined],
  ['Write bread on my shopping list', undefined],
  ['Write to Carla that the train is late', undefined],
  ['Write a reminder to feed the cat', undefined],
  ['Send it', undefined],
  ['Book a table', undefined],
  ['Make a list of my to-dos', undefined],
  ['Give me the summary of the last meeting', undefined],
  ['Schreib auf: die Milch ist alle', undefined],
  ['Schreib Brot auf meine Einkaufsliste', undefined],
  ['I need to answer the school by Friday', undefined],
  ['I want to read the report', undefined],
  ['The letter is on the table', undefined],
])('knows in what language "%s" asks for a text, if it does', (text, language) => {
  expect(asksForText(text)).toBe(language);
});

it.each([
  ['Make it shorter', true],
  ['Thanks! A bit friendlier, please', true],
  ['And now in French', true],
  ['Bitte etwas förmlicher', true],
  ['Thanks', false],
  ['In March we fly to Rome', false],
  ['Remind me tomorrow', false],
])('knows whether "%s" is said of a text', (text, isChange) => {
  expect(changesText(text)).toBe(isChange);
});
