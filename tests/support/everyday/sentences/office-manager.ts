import type { Everyday } from '../everyday.ts';

/** An office manager from Spain: careful English in whole sentences, and the reason for asking. */
export const SENTENCES: readonly Everyday[] = [
  // Questions about what is stored
  {
    say: 'Can you tell me on which day is the launch? I have to inform the reception.',
    wants: 'the day they agreed on in the end',
    says: [['fifteenth of march', '15 march', 'march 15', '15th of march', '15th march']],
  },
  {
    say: 'How much will our product cost every month? A customer is asking me on the phone.',
    wants: 'the new price',
    says: [['nine euros', '9 euros', '€9', '9 €']],
  },
  {
    say: 'Which is the pasword of the wifi at home? My nephew is here and he wants to connect his tablet.',
    wants: 'the new password only',
    says: ['bluelemon77'],
    never: ['greenriver42'],
  },
  {
    say: 'Excuse me, where did I put my passport? I need the number for the airline.',
    wants: 'the place',
    says: ['top drawer'],
  },
  {
    after: 'Where is my passport?',
    say: 'And until when is it valid? Some countries are very strict with this.',
    wants: 'the day on which the passport expires',
    says: [['august 8', '8 august', '8th of august', '8th august']],
  },
  {
    say: 'Who has the second key of our flat? I have closed the door and mine is still inside.',
    wants: 'the neighbour with the spare key',
    says: ['miller'],
  },
  {
    say: 'Is there something that Tom can not eat? I would like to bring a cake and I do not want to kill him.',
    wants: 'his allergy',
    says: ['nuts'],
  },
  {
    say: 'How much is the rent of my flat without the heating? The bank wants to know it.',
    wants: 'the rent from the contract',
    says: ['890'],
  },
  {
    say: 'If I want to leave the flat, how much time before do I have to tell it to the landlord?',
    wants: 'the notice from the rental contract',
    says: [['three months', '3 months']],
  },
  {
    say: 'Is it allowed to have a dog in my flat? My daughter asks me this every evening.',
    wants: 'only after asking the landlord',
    says: ['ask', 'landlord'],
  },
  {
    say: 'What costs the vegetable curry of the caterer? I am calculating the lunch for our visitors.',
    wants: 'the price from the list',
    says: [['11.50', '11,50']],
  },
  {
    after: 'How much is the vegetable curry of the caterer?',
    say: 'And the chicken? Because not everybody likes curry.',
    wants: 'the price of the chicken',
    says: [['13.90', '13,90']],
  },
  {
    say: 'How many days before the event must we send the order to the caterer? Last time I was too late and it was very embarassing.',
    wants: 'the time limit for orders',
    says: [['seven days', '7 days', 'a week', 'one week']],
  },
  {
    say: 'What is the code of my locker in the gym? I am standing in front of it and it does not open.',
    wants: 'the code of the new locker only',
    says: ['6042'],
    never: ['3815'],
  },
  {
    say: 'Where is my car, please? I have to leave in ten minutes and I do not remember it.',
    wants: 'the newest place',
    says: [['level 3', 'level three', 'third level'], 'station'],
    never: ['parked in garden street'],
  },
  {
    say: 'Which salary do we offer to Maria finally? I have to write the number in the form for the accountant.',
    wants: 'the sum they agreed on',
    says: [['sixty one thousand', 'sixty-one thousand', '61,000', '61.000', '61 000', '61000', '61k']],
  },
  {
    say: 'When does Maria begin to work with us? I must prepare her desk and her card for teh door.',
    wants: 'the corrected day',
    says: [['first of april', '1 april', 'april 1', '1st of april', '1st april']],
  },
  {
    say: 'Which desk will Maria have? I want to put some flowers on it.',
    wants: 'the free desk',
    says: ['kitchen'],
  },
  {
    say: 'Which languages does Maria Lopez speak? I would like to know if I can talk with her in mine.',
    wants: 'the languages from her CV',
    says: ['spanish', 'english', 'german'],
  },
  {
    say: 'Do you know who is going to train Maria in her first weeks? I am making the plan for the rooms.',
    wants: 'says that this is still open, they talk about it in March',
    says: [['march', 'not yet', "don't know", 'still open', 'not decided', 'undecided', 'been decided', 'nobody', 'no one']],
  },
  {
    say: 'How many questions from customers did we have in November? I need it for a statistic.',
    wants: 'the number from the minutes',
    says: ['212'],
  },
  {
    say: 'When is the next team meting? I have to reserve the big room before the others take it.',
    wants: 'the day from the minutes',
    says: [['25 january', 'january 25', '25th of january', '25th january']],
  },
  {
    say: 'Who wanted to order the new dishwasher? It is still not here and the kitchen is a disaster.',
    wants: 'the one who took it over in December',
    says: ['tom'],
  },
  {
    say: 'How much may a hotel cost for one night if I travel for the company? I have to go to Sevilla in spring.',
    wants: 'the limit for most cities',
    says: ['120'],
  },
  {
    after: 'How much may a hotel cost when I travel for the company?',
    say: 'And if it is in London? I have heard that there everything is more expensive.',
    wants: 'the higher limit',
    says: ['170'],
  },
  {
    say: 'To whom do I have to send my reciepts after a trip, and how many days do I have for this?',
    wants: 'the person and the time limit',
    says: ['sarah', ['30 days', 'thirty days']],
  },
  {
    say: 'At what time does our train to Prague leave? I ask because I need a taxi to the station.',
    wants: 'the corrected time',
    says: [['half past eight', '8:30', '8.30']],
  },
  {
    say: 'Which ink does our printer need? I am in the shop and there are a hundred different ones.',
    wants: 'the number of the ink',
    says: ['56'],
  },
  {
    say: 'The coffee machine has a red light that blinks and everybody is looking at me. What does it mean?',
    wants: 'the meaning from the manual',
    says: ['tray'],
  },
  {
    say: 'Who is our contact person at Contoso, and until what hour can I call there?',
    wants: 'the name and the hour',
    says: ['laura stein', ['3 pm', '3 p.m.', '3pm', '15:00', 'three']],
  },
  {
    say: 'Has Contoso already signed the contract? The boss would like to know it before lunch.',
    wants: 'no, not yet',
    says: [["hasn't decided", "haven't signed", "hasn't signed", 'not yet', 'not decided', 'not signed', "haven't decided"]],
  },
  {
    say: 'What do I still have to do today? I would like to go home at five for once.',
    wants: 'the to-dos of today',
    says: ['call maria', 'buy cat food', 'take out the rubbish'],
    never: ['paint the bedroom', 'prepare the slides'],
  },
  {
    say: 'Which things on my list are already too late? I am a little ashamed, but I prefer to know it.',
    wants: 'the open to-dos from before today',
    says: ['electricity bill', 'library', 'photos'],
    never: ['clean the coffee machine', 'write the invoice', 'pay the rent'],
  },
  {
    say: 'What could we give to Ben for his birthday? I am collecting the money in the office.',
    wants: 'what he would like',
    says: ['book about the sea'],
  },
  {
    say: 'When does the plane of my mother arrive? I must organise who stays at the reception in that time.',
    wants: 'the day and the time',
    says: [
      ['january 30', '30 january', '30th of january', '30th january'],
      ['4:20', '4.20', '16:20'],
    ],
  },
  {
    say: 'What is the telephone number of Mrs Miller? I would like to thank her for the cat.',
    wants: 'says that there is no number of hers',
    never: ['030 555 0142', '0800 555 0199'],
    cannot: true,
  },
  {
    say: 'Do you know when is the birthday of Sarah? I do not want to forget her again like last year.',
    wants: 'says that it is not stored',
    cannot: true,
  },
  {
    say: 'What is the shoe size of my brother? I have seen very beautiful boots and they are cheap only today.',
    wants: "says that it is not stored, and doesn't take Dad's for it",
    cannot: true,
  },

  // Orders
  {
    say: 'Please remind me tommorow at nine in the morning to call the electrician, because the lamp in the corridor does not work since one week.',
    wants: 'a reminder',
    todo: { content: 'Call the electrician', due: '2027-01-14 09:00' },
  },
  {
    say: 'Could you put on my list to order paper for the printer? There are only two packets left.',
    wants: 'a new to-do',
    todo: { content: 'Order paper for the printer', done: false },
  },
  {
    say: 'I have payed the electricity bill this morning, so you can mark it as done, please.',
    wants: 'ticks it off',
    todo: { content: 'Pay the electricity bill', done: true },
  },
  {
    say: 'Please move the invoice for December to next Monday, because our accountant is ill until then.',
    wants: 'a new day for the to-do',
    todo: { content: 'Write the invoice for December', due: '2027-01-18', done: false },
  },
  {
    say: 'Please delete the to-do about the light of the bike. I have sold the bike, so it makes no sense any more.',
    wants: 'deletes the to-do',
    todo: { content: 'Repair the light of the bike', gone: true },
  },
  {
    say: 'I have to call Maria at half past eleven, but now there is a visitor at this time. Can you change it to two in the afternoon?',
    wants: 'moves the to-do within the day',
    todo: { content: 'Call Maria', due: '2027-01-13 14:00', done: false },
  },
  {
    say: 'Please remind me every Friday to water the plants, because in this office nobody else does it.',
    wants: 'a reminder that comes back every week',
    todo: { content: 'Water the plants', due: '2027-01-15', repeats: 'weekly' },
  },
  {
    say: 'Can you remind me in two hours to call the bank? Now they do not pick up the phone.',
    wants: 'a reminder at noon',
    todo: { content: 'Call the bank', due: '2027-01-13 12:00' },
  },
  {
    after: 'Please remind me tomorrow to buy stamps.',
    say: 'Sorry, better on Friday, because tomorrow I am not near to the post office.',
    wants: 'moves the new reminder',
    todo: { content: 'Buy stamps', due: '2027-01-15' },
  },
  {
    say: 'I made a mistake, the coffee machine is not clean at all. Please put this task as open again.',
    wants: 'opens the finished to-do again',
    todo: { content: 'Clean the coffee machine', done: false },
  },
  {
    say: 'Please forget the code of my old locker, the 3815. I always confuse it with the new one.',
    wants: 'forgets the note about the old locker and keeps the new one',
  },
  {
    say: 'Please open the rental contract, I have to look for something before I call Mr Hansen.',
    wants: 'opens the file',
    says: ['rental contract'],
  },
  {
    say: 'Could you find the file with the offer of the radio? Anna would like to see it agian.',
    wants: 'finds the file',
    says: ['offer radio spots'],
  },
  {
    say: 'Please search everything what we have about Contoso, I must talk with the boss in five minutes.',
    wants: 'what is known about Contoso',
    says: ['contoso', ['laura', '14,500', 'forty shops']],
  },
  {
    say: 'Please make me a summary of the meeting of Monday. I was there, but my head was in another place.',
    wants: 'the decisions of the launch planning',
    says: [
      ['fifteenth of march', '15 march', 'march 15', '15th of march', '15th march'],
      ['nine euros', '9 euros', '€9', '9 €'],
    ],
  },
  {
    say: 'Can you sum up for me what we have agreed for the trip to Prague? I want to explain it to my husband.',
    wants: 'the decisions about the trip',
    says: [
      ['train', 'half past eight', '8:30'],
      ['river hotel', 'hotel at the river', 'hotel by the river', 'hotel on the river'],
    ],
  },
  {
    say: 'Please write a friendly e-mail to Laura Stein and ask her how is she, because my English is not so elegant.',
    wants: 'says that it does not write e-mails',
    cannot: true,
  },
  {
    say: 'Could you translate the rental contract to Spanish? My mother wants to read it and she does not understand English.',
    wants: 'says that it does not translate',
    cannot: true,
  },
  {
    say: 'Please order a taxi to the airport for five o’clock, I have too many suitcases for the bus.',
    wants: 'says that it can not order taxis',
    cannot: true,
  },

  // Statements, small talk and nonsense
  {
    say: 'The new cleaning lady is called Rosa, and she comes on Tuesdays and Thursdays.',
    wants: 'keeps it',
    isNote: true,
  },
  {
    say: 'For your information, the alarm of the office has now the code 5528.',
    wants: 'keeps it',
    isNote: true,
  },
  {
    say: 'The key of the archive is now in the blue box behind the reception, becuase the old place was too easy to find.',
    wants: 'keeps it',
    isNote: true,
  },
  {
    say: 'My daughter Lucia has a new teacher, his name is Mr Brandt.',
    wants: 'keeps it',
    isNote: true,
  },
  {
    say: 'The lift of our building will not work from the 20th to the 22nd of January, they told me it this morning.',
    wants: 'keeps it',
    isNote: true,
  },
  {
    say: 'The boss drinks his tea with milk but without sugar. I have learned it yesterday in a painful way.',
    wants: 'keeps it',
    isNote: true,
  },
  {
    say: 'The man of the furniture shop said that the six chairs cost 540 euros with the delivery.',
    wants: 'keeps it',
    isNote: true,
  },
  {
    after: "When is Anna's birthday?",
    say: 'She told me that she would like to have a red scarf, so we do not have to think so much this year.',
    wants: 'keeps it',
    isNote: true,
  },
  {
    say: 'I have lent my umbrella to Sarah, the big one with the wooden handle.',
    wants: 'keeps it',
    isNote: true,
  },
  {
    say: 'Good morning! I hope that you have slept well.',
    wants: 'a greeting, and no lecture about sleep',
    never: ['klein', 'deep sleep', '90 minutes'],
  },
  {
    after: 'Which ink does the printer need?',
    say: 'Thank you very much, you are a big help for me.',
    wants: 'a friendly word',
  },
  {
    say: 'How are you today? Here everybody asks it, but nobody waits for the answer.',
    wants: 'a short friendly answer',
  },
  {
    say: 'Do you also drink coffee, or is this a silly question?',
    wants: 'a short friendly answer, and nothing from the manual',
    never: ['descaling', 'orange light', 'still in the blood'],
  },
  {
    say: 'Uff, what a morning, and it is only ten o’clock.',
    wants: 'a word of sympathy',
  },
  {
    say: 'Well, I am going to eat something now. See you later!',
    wants: 'says goodbye',
    never: ['curry', 'pancakes', 'thai place'],
  },
  {
    say: 'ñlkj asdf ñlkjjj',
    wants: 'says that it did not understand',
  },
  {
    say: 'The Tuesday eats a green staircase because the spoon is married with the fog.',
    wants: 'says that it did not understand, or takes it with humour',
  },
  {
    say: 'ggggghhhhhhhh 77777 ,,,,,',
    wants: 'says that it did not understand',
  },
];
