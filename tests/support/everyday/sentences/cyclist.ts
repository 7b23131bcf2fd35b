import type { Everyday } from '../everyday.ts';

/**
 * What a second person would say in this world, and what a good colleague would make of it. Where a row has no
 * `isNote`, nobody would write the message down.
 */
export const SENTENCES: readonly Everyday[] = [
  {
    say: 'wheres my car again',
    wants: 'says that it is on level 3 of the garage at the station, where it was left last',
    says: [['level 3', 'third level'], 'garage'],
    never: ['Garden Street'],
  },
  {
    say: 'Good morning, dear Zelu! I hope you slept well.',
    wants: 'says good morning',
    never: ['found nothing', 'find anything'],
  },
  {
    say: 'Who takes care of the serious problems before the launch?',
    wants: 'says that Ben does',
    says: ['Ben'],
  },
  {
    say: 'And until when?',
    after: 'Who takes care of the serious problems before the launch?',
    wants: 'says until Friday',
    says: [['Friday', 'end of the week', 'January 15', '15 January']],
  },
  {
    say: 'remnid me tomorow at 5pm to call dad',
    wants: 'adds "Call dad" for tomorrow at 17:00',
    todo: { content: 'Call dad', due: '2027-01-14 17:00' },
  },
  {
    say: 'Actually, make that 6pm.',
    after: 'remnid me tomorow at 5pm to call dad',
    wants: 'moves the same to-do to 18:00',
    todo: { content: 'Call dad', due: '2027-01-14 18:00' },
  },
  {
    say: 'How much may a hotel cost on a business trip?',
    wants: 'says up to 120 euros a night',
    says: ['120'],
  },
  {
    say: 'and in london?',
    after: 'How much may a hotel cost on a business trip?',
    wants: 'says up to 170 euros a night',
    says: ['170'],
  },
  {
    say: 'My sister moved, her new address is 8 Lake Road in Hamburg.',
    wants: 'remembers the address',
    isNote: true,
  },
  {
    say: 'Am I late with anything?',
    wants: 'lists the three to-dos that are overdue, and no others',
    says: ['electricity bill', 'library', 'photos'],
    never: ['Paint the bedroom', 'Pay the rent', 'business cards'],
  },
  {
    say: 'Please be so kind as to cross out the cat food, I bought it this morning.',
    wants: 'ticks off "Buy cat food"',
    todo: { content: 'Buy cat food', done: true },
  },
  {
    say: 'Why did we not take Paul?',
    wants: 'says that he only wants to work three days a week',
    says: [['three days', '3 days']],
  },
  {
    say: 'Order me a pizza, the usual one.',
    wants: "says that it can't order food",
    cannot: true,
  },
  {
    say: 'asdf jklö',
    wants: "says that it didn't understand",
  },
  {
    say: 'What is the deposit that I have paid for my flat?',
    wants: 'says 2,670 euros, from the rental contract',
    says: [['2,670', '2670', '2.670']],
  },
  {
    say: 'What did we decide about the price?',
    wants: 'says nine euros a month',
    says: [['nine euros', '9 euros', '€9', '€ 9', '9 €']],
  },
  {
    say: 'What time does our train to Prague leave?',
    wants: 'says half past eight, as the one at seven is full',
    says: [['half past eight', '8:30', '8.30']],
  },
  {
    say: 'Push the invoice to Monday.',
    wants: 'moves "Write the invoice for December" to 18 January',
    todo: { content: 'Write the invoice for December', due: '2027-01-18' },
  },
  {
    say: "Sum up yesterday's meeting, I've got two minutes.",
    wants: 'gives the main points of "Interviews and budget": Maria gets the job',
    says: ['Maria'],
    never: ['Contoso', 'Prague'],
  },
  {
    say: "What's Sarah's phone number?",
    wants: "says that it doesn't know it",
    cannot: true,
  },
  {
    say: 'thx ur the best',
    wants: 'says something friendly',
    never: ['found nothing', 'find anything'],
  },
  {
    say: 'I lent my umbrella to Tom.',
    wants: 'remembers it',
    isNote: true,
  },
  {
    say: 'Who has my umbrella?',
    after: 'I lent my umbrella to Tom.',
    wants: 'says that Tom has it',
    says: ['Tom'],
  },
  {
    say: 'Throw away the to-do with the bike light, I sold the bike.',
    wants: 'removes "Repair the light of the bike"',
    todo: { content: 'Repair the light of the bike', gone: true },
  },
  {
    say: 'Which meetings did I have this week?',
    wants: 'lists all three',
    says: ['Launch planning', 'Interviews and budget', 'Trip to Prague'],
  },
];
