import type { Everyday } from '../everyday.ts';

/** What a midwife puts on her list between two visits. */
export const SENTENCES: readonly Everyday[] = [
  {
    say: 'chase the Neumann claim. Tuesday. 11ish',
    wants: 'A to-do on Tuesday, 19 January, at 11:00.',
    todo: {
      content: ['chase the Neumann claim', 'chase up the Neumann claim'],
      due: '2027-01-19 11:00',
    },
  },
  {
    say: 'Need to iron a shirt tonight, client meeting at 8 tomorrow. Remind me pls',
    wants: 'A to-do for this evening. The meeting tomorrow is only the reason.',
    todo: {
      content: [
        'iron a shirt',
        'iron a shirt for the client meeting',
        'iron a shirt for the client meeting tomorrow',
        'iron a shirt for the client meeting at 8 tomorrow',
        "iron a shirt for tomorrow's client meeting",
        'iron a shirt (client meeting at 8 tomorrow)',
      ],
      due: '2027-01-13',
    },
  },
  {
    say: 'an hour before mums plane lands I want a reminder to drive to the airport',
    wants: 'A to-do on Saturday, 30 January, at 15:20. The plane lands at 4:20 pm.',
    todo: {
      content: ['drive to the airport', 'drive to the airport to pick up mum', 'drive to the airport for mum'],
      due: '2027-01-30 15:20',
    },
  },
  {
    say: 'tomorrow at 8 when they open i need to ring dr weber for an appointment',
    wants: 'A to-do on Thursday, 14 January, at 8:00.',
    todo: {
      content: [
        'ring Dr. Weber for an appointment',
        'ring Dr Weber for an appointment',
        'call Dr. Weber for an appointment',
        'call Dr Weber for an appointment',
      ],
      due: '2027-01-14 08:00',
    },
  },
  {
    say: "rmeind me on sunday to print the papers for my monday 8 o'clock",
    wants: 'A to-do on Sunday, 17 January. Monday at 8 is the appointment that the papers are for.',
    todo: {
      content: [
        "print the papers for my Monday 8 o'clock",
        "print the papers for the Monday 8 o'clock",
        "print the papers for my 8 o'clock on Monday",
        "print the papers for my Monday 8 o'clock meeting",
        "print the papers for my Monday 8 o'clock appointment",
        "print the papers for Monday 8 o'clock",
      ],
      due: '2027-01-17',
    },
  },
  {
    say: 'remind me tonight to set the alarm for 5:30',
    wants: 'A to-do for this evening. 5:30 is for the alarm.',
    todo: {
      content: ['set the alarm for 5:30', 'set my alarm for 5:30', 'set alarm for 5:30'],
      due: '2027-01-13',
    },
  },
  {
    say: 'Have to be at the Kowalskis for the checkup on friday at quarter past 2 in the afternoon, put it on the list please',
    wants: 'A to-do on Friday, 15 January, at 14:15.',
    todo: {
      content: [
        'be at the Kowalskis for the checkup',
        'checkup at the Kowalskis',
        "checkup at the Kowalskis'",
        'Kowalskis checkup',
        'go to the Kowalskis for the checkup',
        "be at the Kowalskis' for the checkup",
      ],
      due: '2027-01-15 14:15',
    },
  },
  {
    say: 'at half past 3 I have to pick up my niece from kindergarten can you remind me at 3',
    wants: 'A to-do today at 15:00, half an hour before.',
    todo: {
      content: [
        'pick up my niece from kindergarten',
        'pick up my niece from kindergarten at half past 3',
        'pick up my niece from kindergarten at 3:30',
        'pick up my niece from kindergarten at 15:30',
        'pick up niece from kindergarten',
        'pick up my niece from kindergarten (3:30 pm)',
      ],
      due: '2027-01-13 15:00',
    },
  },
  {
    say: "note to self look up the new rates for bikes before my 3 o'clock with the Hartmanns on monday",
    wants: "A to-do by Monday, 18 January. 3 o'clock is the appointment with the Hartmanns.",
    todo: {
      content: [
        'look up the new rates for bikes',
        "look up the new rates for bikes before my 3 o'clock with the Hartmanns",
        "look up the new rates for bikes before the 3 o'clock with the Hartmanns",
        'look up new rates for bikes',
        "look up the new rates for bikes before my 3 o'clock with the Hartmanns on Monday",
      ],
      due: '2027-01-18',
    },
  },
  {
    say: 'remind me in time to leave for my night shift',
    wants: "Asks when the shift begins, or when to remind. That can't be known.",
    asks: true,
  },
];
