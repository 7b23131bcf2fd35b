import type { Everyday } from '../everyday.ts';

/** What a radio producer, and an old gentleman who writes in full sentences, put on their lists. */
export const SENTENCES: readonly Everyday[] = [
  {
    say: 'remind me tonight to charge the recorder bc i have an interview at 8 tomorrow',
    wants: 'A to-do on Wednesday, 13 January, without a time. Eight is the interview.',
    todo: {
      content: [
        'charge the recorder',
        'charge the recorder for the interview',
        'charge the recorder for the interview at 8',
        'charge the recorder for the interview tomorrow at 8',
        "charge the recorder for tomorrow's interview",
      ],
      due: '2027-01-13',
    },
  },
  {
    say: 'coffee filters on the list for tomorrow',
    wants: 'A to-do on Thursday, 14 January, without a time.',
    todo: {
      content: ['coffee filters', 'buy coffee filters', 'get coffee filters'],
      due: '2027-01-14',
    },
  },
  {
    say: 'saturday remind me to cut the interview with the fisherman its on air sunday at 10',
    wants: 'A to-do on Saturday, 16 January, without a time. Sunday at ten is the broadcast.',
    todo: {
      content: [
        'cut the interview with the fisherman',
        'cut the interview with the fisherman (on air Sunday at 10)',
        'cut the interview with the fisherman, on air Sunday at 10',
      ],
      due: '2027-01-16',
    },
  },
  {
    say: 'ring the sound guy. tomorrow. 8.30',
    wants: 'A to-do on Thursday, 14 January, at 08:30.',
    todo: {
      content: ['ring the sound guy', 'call the sound guy'],
      due: '2027-01-14 08:30',
    },
  },
  {
    say: 'two days before annas birthday remind me to order flowers',
    wants: "A to-do on Monday, 1 March, without a time. Anna's birthday is on 3 March.",
    todo: {
      content: ['order flowers', 'order flowers for Anna', "order flowers for Anna's birthday"],
      due: '2027-03-01',
    },
  },
  {
    say: 'next month on the 9th remind me to renew the press card',
    wants: 'A to-do on Tuesday, 9 February, without a time.',
    todo: {
      content: ['renew the press card', 'renew my press card'],
      due: '2027-02-09',
    },
  },
  {
    say: 'Kindly remind me on Friday at five of the choir practice, which begins at six.',
    wants: 'A to-do on Friday, 15 January, at 17:00. Six is the practice.',
    todo: {
      content: [
        'choir practice',
        'choir practice at six',
        'choir practice (begins at six)',
        'choir practice at 6',
        'choir practice, begins at six',
        'go to choir practice',
      ],
      due: '2027-01-15 17:00',
    },
  },
  {
    say: 'Every Sunday at eleven I telephone my sister. Please remind me of it.',
    wants: 'A to-do that comes back weekly, first on Sunday, 17 January, at 11:00.',
    todo: {
      content: ['telephone my sister', 'call my sister', 'phone my sister', 'telephone your sister', 'call your sister'],
      due: '2027-01-17 11:00',
      repeats: 'weekly',
    },
  },
  {
    say: 'The roses have to be cut back on the last day of February, would you put that on my list?',
    wants: 'A to-do on Sunday, 28 February, without a time.',
    todo: {
      content: ['cut back the roses', 'cut the roses back'],
      due: '2027-02-28',
    },
  },
  {
    say: 'Before supper tonight the letter to the editor, please remind me.',
    wants: 'A to-do on Wednesday, 13 January, without a time.',
    todo: {
      content: ['letter to the editor', 'the letter to the editor', 'write the letter to the editor', 'write a letter to the editor'],
      due: '2027-01-13',
    },
  },
  {
    say: 'Add to the list for Saturday a birthday card for Frau Albrecht, who turns eighty on the 24th.',
    wants: 'A to-do on Saturday, 16 January, without a time. The 24th is the birthday.',
    todo: {
      content: [
        'birthday card for Frau Albrecht',
        'a birthday card for Frau Albrecht',
        'buy a birthday card for Frau Albrecht',
        'get a birthday card for Frau Albrecht',
        'write a birthday card for Frau Albrecht',
        'birthday card for Frau Albrecht, who turns eighty on the 24th',
        'birthday card for Frau Albrecht (turns eighty on the 24th)',
      ],
      due: '2027-01-16',
    },
  },
];
