/** A week of Mara Ellis, who designs the ticket app of a ferry line. Nobody and nothing in it exists. */

/** Where it is, everybody has the time of Greenwich. */
export const MONDAY = Date.parse('2026-05-04T08:00:00Z');
export const MORNING = Date.parse('2026-05-06T09:52:00Z');

/** What was said: by the user, or by who is on the other end of the call. */
export type Line = readonly [who: 'me' | 'other', words: string];

export interface Call {
  readonly title: string;
  readonly other: string;
  readonly startsAt: string;
  readonly minutes: number;
  readonly lines: readonly Line[];
}

export const CALLS: readonly Call[] = [
  {
    title: 'Timetable workshop',
    other: 'Jonas Weber',
    startsAt: '2026-05-04T14:00:00Z',
    minutes: 40,
    lines: [
      ['me', 'Thanks for making the time, Jonas. How do people read the timetable today?'],
      ['other', 'Most of them look for the next ferry, and nothing else.'],
      ['other', 'In winter half of the crossings are cancelled because of the wind, and the app says nothing about it.'],
      ['me', 'Then the first screen should show the next three ferries and whether they sail.'],
      ['other', 'Agreed. We decided to send the wind warnings two hours before each crossing.'],
      ['me', 'I will draw the timetable with the warnings by Thursday.'],
      ['other', 'I will send you the list of all the piers tomorrow.'],
      ['me', 'Who tells the harbour office about the new warnings?'],
      ['other', 'That is a good question. Let us ask Ana.'],
    ],
  },
  {
    title: 'Ticket app review',
    other: 'Ana Duarte',
    startsAt: '2026-05-05T10:30:00Z',
    minutes: 30,
    lines: [
      ['me', 'Let us look at how people buy a ticket. It takes seven steps at the moment.'],
      ['other', 'We watched twelve passengers on the pier. Four of them gave up when the app asked for an account.'],
      ['me', 'So the account is the problem, not the price.'],
      ['other', 'Yes. Names and photos can wait until people are on board.'],
      ['me', 'Then we decided that tickets are sold without an account from June on.'],
      ['other', 'And the family ticket stays at twenty four euros for the whole summer.'],
      ['me', 'I will write the text for the three new steps by Friday.'],
      ['other', 'I will send you the recordings from the pier this afternoon.'],
      ['me', 'Do we need a paper ticket for people without a phone?'],
      ['other', 'I have to ask the crew. They check the tickets at the gangway.'],
    ],
  },
];

export const STAND_UP: Call = {
  title: 'Stand-up',
  other: 'Leah Stern',
  startsAt: '2026-05-06T09:15:00Z',
  minutes: 15,
  lines: [
    ['other', 'The new ticket screen is ready for a test on real phones.'],
    ['me', 'Great. I will test the ticket screen on the old tablets before lunch.'],
    ['other', 'The map of the piers still loads too slowly on the boats.'],
    ['me', 'Then we leave the map out of the first version.'],
    ['other', 'Okay. I will book the test phones for Thursday.'],
  ],
};

export const LIVE_TITLE = 'Ana and Mara';

/** Minutes from `MORNING` on. */
export const MEETINGS = [
  { title: 'Timetable workshop', in: -2632, length: 45, people: ['Jonas Weber'] },
  { title: 'Ticket app review', in: -1402, length: 30, people: ['Ana Duarte'] },
  { title: 'Stand-up', in: -37, length: 20, people: ['Leah Stern'] },
  { title: LIVE_TITLE, in: 8, length: 45, people: ['Ana Duarte'] },
  { title: 'Interview: Priya Raman', in: 98, length: 45, people: ['Priya Raman', 'Leah Stern'] },
  { title: 'Timetable with Jonas', in: 308, length: 30, people: ['Jonas Weber'] },
];

export const TODOS = [
  { content: 'Send Jonas the winter timetable', due: '2026-05-06T16:00:00Z' },
  { content: 'Write the text for the three new steps', due: '2026-05-08T10:00:00Z' },
];

/** The call that is being held, with what Mara does meanwhile. */
export const LIVE: readonly (Line | readonly ['note', string])[] = [
  ['other', 'Good morning, Mara. I have the recordings from the pier now.'],
  ['me', 'Perfect. What do people do when the app asks for an account?'],
  ['other', 'One in three puts the phone away and walks to the ticket window.'],
  ['me', 'That is more than I thought. Then tickets without an account come first.'],
  ['note', 'Ask for the e-mail address only after the crossing.'],
  ['other', 'The crew would like that. They want to check tickets without the network, too.'],
  ['me', 'I will send the crew a ticket that works offline by Friday.'],
  ['other', 'Now about the family ticket. Parents don’t find it, because it is on the last page.'],
  ['me', 'We could show the family ticket as soon as somebody adds a child.'],
  ['other', 'Yes, let us do that. The price of the family ticket stays the same for the summer.'],
  ['me', 'How many families travel on a normal weekend?'],
  ['other', 'About four hundred on Saturdays, and most of them buy on the pier.'],
  ['me', 'Then we test the family ticket on the pier first, next Saturday.'],
  ['other', 'I will ask the harbour office for a table and a sunshade.'],
];

/** What is being said as the picture is taken. */
export const DRAFT = 'And a big sign, so that the families see us from';

/** What Mara asks Zelu meanwhile. */
export const QUESTION = 'When do we send the wind warnings?';
