import type { MemorySectionData, SampleFile, SampleSkill } from '../../../renderer/memory/memory-data.ts';

/** The memory of somebody made up, whose skills and files the kit page shows in the frame of the memory's pages. */

const skill = (id: string, name: string, icon: string, stage: string, used: string, desc: string): SampleSkill => ({
  ...{ id, name, icon, stage, used, desc },
});

const file = (id: string, name: string, type: string, meta: string, topic: string, time: string): SampleFile => ({
  ...{ id, name, type, meta, topic, time },
});

export const memoryFixture: MemorySectionData = {
  dirs: [
    { id: 'about', label: 'About you', icon: 'sparkles', badge: 'Updated' },
    { id: 'topics', label: 'Topics', icon: 'hash', count: '14' },
    { id: 'files', label: 'Files', icon: 'file', count: '1,208' },
    { id: 'people', label: 'People', icon: 'users', count: '37' },
    { id: 'skills', label: 'Skills', icon: 'atom', count: '6' },
  ],
  skills: [
    skill('s1', 'Weekly summary', 'clock', 'trusted', 'Used 12 times', 'Sums up what was settled in the meetings of a week.'),
    skill('s2', 'Answer to a guest', 'mail', 'refined', 'Used 5 times', 'Drafts a friendly answer with dates and prices.'),
    skill('s3', 'Opening hours', 'calendar', 'learning', 'Used once', 'Finds out when a place is open.'),
    skill('s4', 'Receipts', 'receipt', 'trusted', 'Used 31 times', 'Puts the sums of receipts into one table.'),
    skill('s5', 'Trip plan', 'map-pin', 'refined', 'Used 4 times', 'Orders what is to be seen by day and distance.'),
    skill('s6', 'Stock check', 'trending-up', 'learning', 'Used twice', 'Compares what is there with what is needed.'),
  ],
  files: [
    file('f1', 'Menu for June', 'docs', 'Document, 4 pages', 'Summer party', 'Today'),
    file('f2', 'Seating plan', 'sheets', 'Sheet, 120 rows', 'Summer party', 'Yesterday'),
    file('f3', 'Terrace', 'images', 'Picture, 2 MB', 'Venue', 'May 3'),
    file('f4', 'Call with the caterer', 'audio', 'Recording, 12 minutes', 'Caterer', 'May 2'),
  ],
};
