import { expect, it } from 'vitest';
import { readSkillChange } from './read-skill-change.ts';

const SEARCHES = ['search_messages', 'search_recaps', 'search_files'];
const BEFORE = { places: ['search_files'], most: 3 };

it.each([
  ['Only look in files, at most five.', { places: ['search_files'], most: 5 }],
  ['Please look in my recaps and text files and show me no more than 12 results', { places: ['search_files', 'search_recaps'], most: 12 }],
  ['Find everywhere should also search my chats', { places: ['search_files', 'search_messages'] }],
  ['Just in messages. Only the newest three!', { places: ['search_messages'], most: 3 }],
  ['Look everywhere but not in files', { places: ['search_messages', 'search_recaps'] }],
  ['Don’t look in recaps, and show everything', { places: ['search_files'], most: null }],
  ['I’d like you to show 20 places', { most: 20 }],
  ['Call it “Only, files” and pause it', { title: 'Only, files', isActive: false }],
  ['Rename it to Finder and search everywhere', { title: 'Finder', places: [] }],
  ['Turn it on', { isActive: true }],
  ['Files only; 10 results max', { places: ['search_files'], most: 10 }],
  ['I’d prefer if it only looked in my chats. Don’t show more than two.', { places: ['search_messages'], most: 2 }],
  ['Include recaps and chats', { places: ['search_files', 'search_recaps', 'search_messages'] }],
  ['Reset it', { places: [], most: null }],
])('reads "%s" to the end', (text, change) => {
  expect(readSkillChange(text, 'Find everywhere', BEFORE, SEARCHES)).toEqual({ change, unread: [] });
});

it.each([
  ['At most five, and translate them into French', { most: 5 }, ['and translate them into French']],
  ['Look in files from 2025', { places: ['search_files'] }, ['from 2025']],
  ['Stop looking in files', {}, ['Stop looking in files']],
  ['At most 0', {}, ['At most 0']],
  ['Wie geht das?', {}, ['Wie geht das']],
])('says what it can’t read in "%s"', (text, change, unread) => {
  expect(readSkillChange(text, 'Find everywhere', BEFORE, SEARCHES)).toEqual({ change, unread });
});

it('sets no place for a skill that looks nowhere', () => {
  expect(readSkillChange('Only look in files, at most five', 'To-dos', { places: [], most: null }, [])).toEqual({
    change: { most: 5 },
    unread: ['Only look in files'],
  });
});
