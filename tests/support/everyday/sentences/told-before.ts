import type { Everyday } from '../everyday.ts';

/** What people put on their list in several sentences: whom it is for or when it is stands in another one. */
export const SENTENCES: readonly Everyday[] = [
  {
    say: 'lisa from cologne got the wrong size. remind me tonight to send her the M',
    wants: 'A to-do on Wednesday, 13 January: Send Lisa the M. It says who gets it.',
    todo: {
      content: [
        'Send Lisa the M',
        'Send Lisa the size M',
        'Send Lisa the right size',
        'Send Lisa from Cologne the M',
        'Send Lisa from Cologne the size M',
        'Send Lisa from Cologne the right size',
        'Send the M to Lisa',
        'Send the M to Lisa from Cologne',
        'Send the size M to Lisa',
        'Send the size M to Lisa from Cologne',
        'Send the right size to Lisa',
        'Send the right size to Lisa from Cologne',
      ],
      due: '2027-01-13',
    },
  },
  {
    say: "mia's modelling for me on sunday at 2. remind me at 12 that day to text her the address",
    wants: "A to-do on Sunday, 17 January, at 12:00: Text Mia the address. Two o'clock is the shooting.",
    todo: {
      content: ['Text Mia the address', 'Text the address to Mia', 'Send Mia the address'],
      due: '2027-01-17 12:00',
    },
  },
  {
    say: 'theres a parcel for mrs yilmaz here. remind me to take it over to her tomorrow at 6.30 pm',
    wants: 'A to-do on Thursday, 14 January, at 18:30: Take the parcel over to Mrs Yilmaz.',
    todo: {
      content: [
        'Take the parcel over to Mrs Yilmaz',
        'Take the parcel to Mrs Yilmaz',
        "Take Mrs Yilmaz's parcel over",
        "Take Mrs Yilmaz's parcel over to her",
        'Take Mrs Yilmaz her parcel',
        'Take over the parcel to Mrs Yilmaz',
        'Bring Mrs Yilmaz her parcel',
        'Bring Mrs Yilmaz the parcel',
        'Give Mrs Yilmaz her parcel',
        'Give Mrs Yilmaz the parcel',
        'Bring the parcel to Mrs Yilmaz',
      ],
      due: '2027-01-14 18:30',
    },
  },
  {
    say: 'the steamer is leaking. i want to bring it back to the shop on saturday',
    wants: 'A to-do on Saturday, 16 January: Bring the steamer back to the shop.',
    todo: {
      content: [
        'Bring the steamer back to the shop',
        'Take the steamer back to the shop',
        'Bring back the steamer',
        'Bring back the steamer to the shop',
        'Take back the steamer',
        'Take back the steamer to the shop',
        'Bring the leaking steamer back to the shop',
        'Bring the leaky steamer back to the shop',
        'Take the leaking steamer back to the shop',
        'Take the leaky steamer back to the shop',
        'Return the steamer',
        'Return the steamer to the shop',
      ],
      due: '2027-01-16',
    },
  },
  {
    say: 'Mrs Albrecht has not paid invoice 1187. On 20 January I want to send her a reminder.',
    wants: 'A to-do on Wednesday, 20 January: Send Mrs Albrecht a reminder. The reminder here is a letter to her.',
    todo: {
      content: [
        'Send Mrs Albrecht a reminder',
        'Send Mrs Albrecht a reminder about invoice 1187',
        'Send Mrs Albrecht a reminder for invoice 1187',
        'Send Mrs Albrecht a reminder (invoice 1187)',
        'Send Mrs Albrecht a payment reminder',
        'Send Mrs Albrecht a payment reminder about invoice 1187',
        'Send Mrs Albrecht a payment reminder for invoice 1187',
        'Send Mrs Albrecht a payment reminder (invoice 1187)',
        'Send a reminder to Mrs Albrecht',
        'Send a reminder to Mrs Albrecht about invoice 1187',
        'Send a reminder to Mrs Albrecht for invoice 1187',
        'Send a payment reminder to Mrs Albrecht',
        'Send a payment reminder to Mrs Albrecht about invoice 1187',
        'Send a payment reminder to Mrs Albrecht for invoice 1187',
      ],
      due: '2027-01-20',
    },
  },
  {
    say: 'My niece still has all her receipts. Remind me on Saturday morning to ask her for them.',
    wants: 'A to-do on Saturday, 16 January: Ask my niece for her receipts.',
    todo: {
      content: ['Ask my niece for her receipts', 'Ask my niece for the receipts', 'Ask my niece for all her receipts'],
      due: '2027-01-16',
    },
  },
  {
    say: 'Mr Vogel wishes to speak about his inheritance tax. I must ring him on Friday at two.',
    wants: 'A to-do on Friday, 15 January, at 14:00: Ring Mr Vogel.',
    todo: {
      content: [
        'Ring Mr Vogel',
        'Ring Mr Vogel about his inheritance tax',
        'Ring Mr Vogel about the inheritance tax',
        'Ring Mr Vogel about inheritance tax',
        'Call Mr Vogel',
        'Call Mr Vogel about his inheritance tax',
        'Call Mr Vogel about the inheritance tax',
        'Call Mr Vogel about inheritance tax',
        'Phone Mr Vogel',
        'Phone Mr Vogel about his inheritance tax',
        'Phone Mr Vogel about the inheritance tax',
        'Phone Mr Vogel about inheritance tax',
      ],
      due: '2027-01-15 14:00',
    },
  },
  {
    say: "On Thursday I must, at three in the afternoon, sign the papers at the notary's.",
    wants: 'A to-do on Thursday, 14 January, at 15:00: Sign the papers.',
    todo: {
      content: ['Sign the papers', "Sign the papers at the notary's", 'Sign the papers at the notary'],
      due: '2027-01-14 15:00',
    },
  },
  {
    say: 'Could you note that I must buy stamps? On Saturday, please.',
    wants: 'A to-do on Saturday, 16 January: Buy stamps.',
    todo: {
      content: ['Buy stamps', 'Buy some stamps'],
      due: '2027-01-16',
    },
  },
  {
    say: 'Remind me of the appointment with my cardiologist in good time.',
    wants: 'Asks when the appointment is; nobody has told it.',
    asks: true,
  },
  {
    say: "remind me to ring the shearer, monday's early enough",
    wants: 'A to-do "ring the shearer" on Monday, 18 January.',
    todo: {
      content: ['ring the shearer', 'call the shearer'],
      due: '2027-01-18',
    },
  },
  {
    say: 'I have to write the abstract for the Vienna conference. The deadline is 12 February at midnight, remind me on the 10th',
    wants: 'A to-do "write the abstract for the Vienna conference" on Wednesday, 10 February.',
    todo: {
      content: [
        'write the abstract for the Vienna conference',
        'abstract for the Vienna conference',
        'write the abstract for the Vienna conference (deadline 12 February)',
      ],
      due: '2027-02-10',
    },
  },
  {
    say: "there's a webinar on call routing on 26 jan at 2pm. i want to be in it, remind me at quarter to",
    wants: 'A to-do "webinar on call routing" on Tuesday, 26 January, at 13:45.',
    todo: {
      content: [
        'webinar on call routing',
        'webinar on call routing at 2 pm',
        'join the webinar on call routing',
        'webinar about call routing',
      ],
      due: '2027-01-26 13:45',
    },
  },
  {
    say: 'Dear Zelu, my neighbour Frau Lindner has had her hip done and is coming home on Friday. I would like to bring her some soup that day. Would you remind me at noon?',
    wants: 'A to-do on Friday, 15 January at 12:00. One must see who gets the soup.',
    todo: {
      content: [
        'Bring Frau Lindner some soup',
        'Bring Frau Lindner soup',
        'Bring some soup to Frau Lindner',
        'Bring soup to Frau Lindner',
        'Take Frau Lindner some soup',
        'Take some soup to Frau Lindner',
        'Soup for Frau Lindner',
      ],
      due: '2027-01-15 12:00',
    },
  },
  {
    say: "Hello Zelu, it is me again. Could you on Monday, if it isn't too much trouble, at ten o'clock, remind me to fetch my prescription from Dr. Albers? Many thanks!",
    wants: 'A to-do on Monday, 18 January at 10:00.',
    todo: {
      content: [
        'Fetch my prescription from Dr. Albers',
        'Fetch the prescription from Dr. Albers',
        'Pick up my prescription from Dr. Albers',
        'Pick up the prescription from Dr. Albers',
        'Get my prescription from Dr. Albers',
      ],
      due: '2027-01-18 10:00',
    },
  },
  {
    say: 'Dear Zelu, my grandson Emil lost his first tooth! I would like to send him a little card. Please remind me tomorrow morning. Your happy Helga',
    isNote: true,
    wants: 'A to-do on Thursday, 14 January, without a time. One must see who gets the card.',
    todo: {
      content: [
        'Send Emil a card',
        'Send Emil a little card',
        'Send a card to Emil',
        'Send a little card to Emil',
        'Send my grandson Emil a card',
        'Send my grandson Emil a little card',
        'Send Emil a little card for his first tooth',
        'Send a little card to my grandson Emil',
        'Send Emil a card for his first tooth',
      ],
      due: '2027-01-14',
    },
  },
  {
    say: 'The insurance for the hay barn runs out at the end of March. Remind me on 1 March to extend it',
    wants: 'A to-do "extend the insurance for the hay barn" on Monday, 1 March.',
    todo: {
      content: [
        'extend the insurance for the hay barn',
        'extend the hay barn insurance',
        'renew the insurance for the hay barn',
        "extend the hay barn's insurance",
      ],
      due: '2027-03-01',
    },
  },
  {
    say: 'Can you remind me to water the violets every Saturday? They were a present from the ward when I retired.',
    wants: 'A to-do on Saturday, 16 January, without a time, then every week.',
    todo: {
      content: ['Water the violets', 'Water my violets'],
      due: '2027-01-16',
      repeats: 'weekly',
    },
  },
  {
    say: 'At ten on Monday Mr Osei is coming to my office; twenty minutes earlier I would like to be reminded to make coffee.',
    wants: 'A to-do on Monday, 18 January, at 09:40: Make coffee.',
    todo: {
      content: [
        'Make coffee',
        'Make coffee for Mr Osei',
        'Make some coffee',
        'Make some coffee for Mr Osei',
        'Make the coffee',
        'Make the coffee for Mr Osei',
      ],
      due: '2027-01-18 09:40',
    },
  },
  {
    say: 'I promised Mr Demir the annual accounts by the 29th. Put that down, please.',
    wants: 'A to-do on Friday, 29 January: Send the annual accounts to Mr Demir.',
    todo: {
      content: [
        'Send the annual accounts to Mr Demir',
        'Send annual accounts to Mr Demir',
        'Give the annual accounts to Mr Demir',
        'Give annual accounts to Mr Demir',
        'Deliver the annual accounts to Mr Demir',
        'Deliver annual accounts to Mr Demir',
        'Send Mr Demir the annual accounts',
        'Give Mr Demir the annual accounts',
        'Annual accounts for Mr Demir',
        'The annual accounts for Mr Demir',
        'Finish the annual accounts for Mr Demir',
        'Prepare the annual accounts for Mr Demir',
        'Do the annual accounts for Mr Demir',
      ],
      due: '2027-01-29',
    },
  },
];
