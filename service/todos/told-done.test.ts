/*
 * Pins down when a task counts as dealt with, either because a later note says so or because a
 * to-do already covers it. The tasks, notes and to-dos run through the real language reader, so a
 * change in how it tags words can turn these results as well as a change to the patterns.
 */
import { expect, it } from 'vitest';
import { languageReader } from '../language/reader.ts';
import { type Kind, notListed, notToldDone } from './told-done.ts';

/**
 * A task that comes back from the filter is still open, so an empty result means that the note
 * settled it.
 */
const isLeft = async (task: string, note: string, kind: Kind) => (await notToldDone([{ task }], [note], kind, languageReader)).length > 0;

it.each<[task: string, note: string, kind: Kind]>([
  ['the logbook', 'Logbook’s written, finally', 'deed'],
  ['write up the meter readings', 'readings done. The left one drips', 'deed'],
  ['call Maria', 'Called Maria, she’s fine', 'deed'],
  ['put the minutes online', 'Theo does the minutes today, I don’t have to', 'deed'],
  ['get the new floor plan to me', 'Ines has sent me the new floor plan', 'promise'],
  ['send you the price list by Tuesday', 'The price list is here', 'promise'],
  ['bring the rest of the chairs', 'chairs came this morning, all forty', 'promise'],
  ['send Ruth Ostrow three dates', 'Ruth has the dates, she takes the second one', 'promise'],
])('takes “%s” for done after “%s”', async (task, note, kind) => {
  expect(await isLeft(task, note, kind)).toBe(false);
});

// Near misses: pills that came settle no deed, since arrival counts for promises only, and meeting
// Maria isn't calling her, since a person needs the task's own verb.
it.each<[task: string, note: string, kind: Kind]>([
  ['pay the rent', 'The rent went up again', 'deed'],
  ['call Maria', 'Met Maria at lunch', 'deed'],
  ['take my pills', 'The new pills came today', 'deed'],
  ['the logbook', 'Five is too early for the logbook', 'deed'],
  ['send the price list', 'The samples are here, but no price list', 'promise'],
  ['send the price list', 'He forgot the price list again, he sends it by Thursday', 'promise'],
  ['get the new floor plan to me', 'I promised him the new floor plan for Friday', 'promise'],
  ['send the times of the closures', 'Ines has sent off the form for the closures', 'promise'],
])('leaves “%s” open after “%s”', async (task, note, kind) => {
  expect(await isLeft(task, note, kind)).toBe(true);
});

// To-dos are cut before words such as "for", so "registry office" is dropped and only "Put the
// papers" is compared.
it.each([
  ['give you the allergies by Thursday', 'Guests’ allergies to Frau Seidel', true],
  ['order a new seal', 'Order door seal for room 3', true],
  ['ask Silke tomorrow', 'Ask Silke: seven days or fourteen?', true],
  ['ask Silke tomorrow', 'Send Silke the records', false],
  ['send the office to you', 'Put the papers for the registry office in my bag', false],
])('knows whether “%s” stands on the list with “%s”: %s', async (task, todo, isListed) => {
  expect((await notListed([{ task }], [todo], languageReader)).length === 0).toBe(isListed);
});
