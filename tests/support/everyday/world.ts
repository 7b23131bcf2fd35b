/**
 * What one user's Zelu knows on Wednesday, 13 January 2027, at 10:00 in Berlin: three meetings, what they told it
 * in chats, their to-dos and files. Written as people talk and write, not as a program would like to have it.
 */

export interface SpokenLine {
  /** 1 is the user, at the microphone; the others are on the other side of the call. */
  readonly speaker: number;
  readonly text: string;
}

export interface Meeting {
  readonly title: string;
  readonly startedAt: string;
  readonly lines: readonly SpokenLine[];
}

export interface Note {
  readonly text: string;
  readonly at: string;
}

export interface Todo {
  readonly content: string;
  /** A day, or a day and a time, in Berlin: '2027-01-15' or '2027-01-15 09:00'. */
  readonly due?: string;
  readonly done?: true;
  readonly flagged?: true;
  readonly repeats?: 'daily' | 'weekly' | 'monthly' | 'yearly';
}

export interface TextFile {
  readonly name: string;
  readonly text: string;
}

const LAUNCH: readonly SpokenLine[] = [
  { speaker: 1, text: 'Good morning, everybody. Can you both hear me?' },
  { speaker: 2, text: 'Good morning! Yes, loud and clear.' },
  { speaker: 3, text: "Hi. Sorry, I'm a bit late, the bus was full again." },
  { speaker: 1, text: 'No problem. How was your weekend, Ben?' },
  { speaker: 3, text: 'Oh, it was nice. We went to the lake, but it was far too cold to stay there.' },
  { speaker: 2, text: 'I just slept, to be honest.' },
  {
    speaker: 1,
    text: "That sounds good too. Okay, so, um, let's start with the launch. The plan says the first of March. Is that still possible?",
  },
  { speaker: 3, text: 'Well, I had a look at the list yesterday evening. There are eleven open problems, and four of them are serious.' },
  { speaker: 1, text: 'And the first of March?' },
  { speaker: 3, text: 'The payment page is the worst one. It stops when somebody pays with an old card.' },
  { speaker: 2, text: "So that's a no, right?" },
  { speaker: 3, text: "Yeah, I mean, I don't think that we can make it. We need two more weeks." },
  { speaker: 1, text: 'Hmm. What about the fifteenth of March? Does that work for everybody?' },
  { speaker: 2, text: "The fifteenth is fine for me. It's a Monday, and that's good for the newspapers." },
  { speaker: 3, text: 'Fine for me as well.' },
  { speaker: 1, text: 'Good, then we launch on the fifteenth of March. Ben, when will the serious problems be gone?' },
  { speaker: 3, text: 'I will fix the four serious ones by Friday. The small ones can wait until February.' },
  { speaker: 1, text: 'Great. And can you send me the list of open problems today?' },
  { speaker: 3, text: "Sure, you'll get it after lunch." },
  { speaker: 2, text: 'Can I ask something about the price? I have to write it on the web page. Last time we said twelve euros a month.' },
  { speaker: 1, text: "Right, twelve euros. But, you know, I talked to some customers last week, and for small shops that's too much." },
  { speaker: 3, text: 'My sister has a small shop, and she pays for everything in cash.' },
  { speaker: 2, text: 'Okay, but what do we do now? Nine euros?' },
  { speaker: 1, text: 'Yes, I would say nine euros a month, and the first month is free.' },
  { speaker: 3, text: "I like that. It's easy to explain." },
  { speaker: 2, text: 'Good, then the price is nine euros a month. I will change the web page tomorrow.' },
  { speaker: 1, text: 'Thank you. Now the advertising. How much money do we have, Anna?' },
  {
    speaker: 2,
    text: 'I think it was eight thousand euros for the whole spring. Most of it should go to the radio. And I would like to make a short film, that costs two thousand.',
  },
  { speaker: 3, text: 'A film? Who is going to watch that?' },
  { speaker: 2, text: "People who don't like to read. There are quite a lot of them." },
  { speaker: 1, text: "Okay, let's make the film, but keep it short. One minute is enough." },
  { speaker: 2, text: 'Good. I will also write the text for the newspapers. You will have it by the twentieth of January.' },
  { speaker: 1, text: 'Perfect. What about Contoso? They wanted to be our first customer. Have they signed?' },
  { speaker: 3, text: 'They have a really nice office. I was there in the summer.' },
  { speaker: 2, text: "No, they haven't signed yet. Somebody should call them." },
  {
    speaker: 1,
    text: 'I will call Contoso tomorrow and ask about the contract. They want it for forty shops, so that would be a big start.',
  },
  { speaker: 2, text: 'Do they need the mobile version?' },
  { speaker: 1, text: "Good question. I don't know." },
  { speaker: 3, text: 'It would take me at least three weeks, so, um, not before the launch, I guess.' },
  { speaker: 1, text: "Let's leave that open until I have talked to them." },
  { speaker: 2, text: 'And the party? Do we have it in a hotel, like last year?' },
  { speaker: 1, text: 'The hotel was expensive, and the food was terrible.' },
  { speaker: 3, text: 'Oh yes, that soup!' },
  { speaker: 2, text: "Then let's have the party here in the office. We have enough room for fifty people." },
  { speaker: 1, text: 'Agreed, we do it in the office. Who is going to give the speech?' },
  { speaker: 3, text: 'Not me, please.' },
  {
    speaker: 2,
    text: "We can think about that later. Oh, sorry, one more thing. I've just looked it up, and it isn't eight thousand for the advertising. It's only six thousand.",
  },
  { speaker: 1, text: 'Six thousand? Is the film still possible?' },
  { speaker: 2, text: 'Yes, it is. We just do less on the radio.' },
  {
    speaker: 1,
    text: 'Fine. So, once more. We launch on the fifteenth of March, it costs nine euros a month, and Ben takes care of the serious problems.',
  },
  { speaker: 3, text: "Yes, they'll be gone by the end of the week." },
  { speaker: 2, text: 'And you get my text for the newspapers on the twentieth.' },
  { speaker: 1, text: 'Wonderful. Same time next Monday?' },
  { speaker: 3, text: "Next Monday I'm at the doctor in the morning. Can we say eleven o'clock?" },
  { speaker: 1, text: 'Eleven is fine. Thanks, both of you. Have a good day!' },
  { speaker: 2, text: 'Bye!' },
  { speaker: 3, text: 'See you.' },
];

const INTERVIEWS: readonly SpokenLine[] = [
  { speaker: 1, text: 'Hello. Are we all there?' },
  { speaker: 2, text: "Yes, hello. I only have half an hour, I'm afraid." },
  { speaker: 3, text: "Hi there. Just a second, I need to close the window. It's so loud outside." },
  { speaker: 1, text: 'Take your time.' },
  { speaker: 3, text: "Okay, I'm back. They are building a house across the street, and it never stops." },
  { speaker: 2, text: 'Oh, I know that. We had that for two years.' },
  { speaker: 1, text: 'Poor you. So, um, the three interviews from yesterday. What do you think?' },
  {
    speaker: 2,
    text: 'Well, I liked Maria best. She was calm, she asked good questions, and she has worked with databases for six years.',
  },
  { speaker: 3, text: 'Me too. She knew more about databases than I do.' },
  { speaker: 1, text: 'And what about Paul?' },
  { speaker: 2, text: "He was very nice, but he only wants to work three days a week. That's not enough for us." },
  { speaker: 1, text: 'Right. And the third one?' },
  { speaker: 3, text: 'He was twenty minutes late, and he had no idea what we do here.' },
  { speaker: 2, text: 'Did he say why he was late?' },
  { speaker: 3, text: 'He had a very nice jacket, though.' },
  { speaker: 1, text: "Okay, I think that's clear. We offer the job to Maria. Do we all agree?" },
  { speaker: 2, text: 'Yes, absolutely.' },
  { speaker: 3, text: 'Yes, I agree.' },
  { speaker: 1, text: 'Good. Now the money. How much does she want?' },
  { speaker: 2, text: 'She asked for sixty four thousand euros a year.' },
  { speaker: 3, text: 'Wow. The last developer got fifty eight.' },
  { speaker: 1, text: "That was three years ago, you know. What's in the budget?" },
  {
    speaker: 3,
    text: "We have seventy five thousand for this job, for one year. But that's with everything, the computer, the training and so on.",
  },
  { speaker: 2, text: 'A good computer is about two thousand. And the training was three thousand last time.' },
  { speaker: 1, text: "Then let's meet in the middle. I would offer her sixty one thousand." },
  { speaker: 2, text: "I think she'll take that. She told me that the team is more important to her than the money." },
  { speaker: 3, text: 'Fine with me.' },
  { speaker: 1, text: 'Okay, then we offer her sixty one thousand. When can she start?' },
  { speaker: 2, text: 'On the first of March, I think.' },
  { speaker: 3, text: 'Do we have a desk for her?' },
  { speaker: 1, text: "There's the one beside the kitchen. Nobody likes it, but it's free." },
  { speaker: 3, text: "I sat there for a year. You always know what's for lunch." },
  { speaker: 2, text: 'I will write the contract by Thursday. Can you read it before she gets it?' },
  { speaker: 1, text: 'Sure, I will read it on the same day. And I will call Maria tomorrow and tell her the good news.' },
  { speaker: 3, text: 'Should I write to the other two?' },
  { speaker: 1, text: 'Yes, please, but wait until she has signed.' },
  { speaker: 3, text: 'Okay, I will write to them when she has signed.' },
  { speaker: 1, text: 'Could you also order the computer? It took four weeks last time.' },
  { speaker: 3, text: 'Yes, I will order it by the end of the month.' },
  { speaker: 2, text: 'What about working from home? She asked for three days a week, and our rule is two.' },
  { speaker: 3, text: "I only work from home when the trains don't run." },
  { speaker: 1, text: "Hmm, that's a difficult one. If we say yes to her, everybody will ask." },
  { speaker: 2, text: 'So what do I write in the contract?' },
  { speaker: 1, text: 'Leave it out for now. I have to talk to the boss about that first.' },
  {
    speaker: 2,
    text: "Okay. Oh, wait. I'm looking at my notes here, and I was wrong about March. She has to stay at her old job until the end of March, so she can only start on the first of April.",
  },
  { speaker: 1, text: "The first of April? That's not a joke, I hope." },
  { speaker: 2, text: 'No, no. It says so right here.' },
  { speaker: 1, text: 'All right, then she starts on the first of April.' },
  {
    speaker: 3,
    text: "And, um, I have to correct something too. The budget isn't seventy five thousand, that was last year. It's seventy thousand now.",
  },
  { speaker: 1, text: 'Is that still enough?' },
  { speaker: 3, text: "Sixty one, and two, and three, that's sixty six. So four thousand are left." },
  { speaker: 1, text: 'Good. Then we keep the four thousand for later.' },
  { speaker: 2, text: 'Who is going to train her in the first weeks?' },
  { speaker: 3, text: 'I did it last time, and I had no time for anything else.' },
  { speaker: 1, text: "I don't know yet. Let's talk about that in March." },
  { speaker: 2, text: 'Fine. I have to go to my next meeting. You will both get the contract from me on Thursday.' },
  { speaker: 1, text: "Thank you. And I'll tell you what Maria says." },
  { speaker: 3, text: 'Good luck with the call!' },
  { speaker: 1, text: 'Thanks. Bye!' },
  { speaker: 2, text: 'Bye bye.' },
];

const PRAGUE: readonly SpokenLine[] = [
  { speaker: 1, text: 'Morning! Is this thing working?' },
  { speaker: 2, text: 'It is. Good morning from the kitchen.' },
  { speaker: 3, text: "Hi, you two. I haven't had a coffee yet, so please be nice to me." },
  { speaker: 2, text: "The coffee here is ready, but you're a bit far away." },
  { speaker: 1, text: 'Okay, so, Prague. We said the first weekend in February, from Friday to Sunday. Is that still good for everybody?' },
  { speaker: 2, text: 'Yes, I have the Friday off.' },
  { speaker: 3, text: "Me too. My boss wasn't happy, but, well, he never is." },
  { speaker: 1, text: 'Great, so we leave on Friday, the fifth of February. How do we get there?' },
  { speaker: 2, text: "By train, I'd say. There's one at seven in the morning, and it takes about four hours." },
  { speaker: 3, text: "Seven? On a free day? You can't be serious." },
  { speaker: 1, text: 'What does it cost?' },
  { speaker: 2, text: 'They have a very good restaurant on the train. I had the best soup of my life there.' },
  { speaker: 1, text: 'Tom, the price.' },
  { speaker: 2, text: 'Oh, sorry. Thirty five euros each way, if we buy the tickets this week.' },
  { speaker: 3, text: "That's cheaper than the car." },
  { speaker: 1, text: 'Okay, then we take the train. I will buy the tickets tomorrow, for all three of us.' },
  { speaker: 3, text: "Thank you! I'll give you the money on the train." },
  {
    speaker: 2,
    text: "Now the hotel. I've found two. One is in the old town, that's a hundred and forty euros a night. The other one is at the river, and it's ninety five.",
  },
  { speaker: 3, text: 'Does the river hotel have breakfast?' },
  { speaker: 2, text: "Yes, it does. And it's, um, ten minutes on foot to the old bridge." },
  { speaker: 1, text: 'Is it quiet?' },
  { speaker: 2, text: "I think there's a boat in front of it." },
  { speaker: 3, text: "I don't care about the noise, I sleep like a stone." },
  { speaker: 1, text: 'Then we take the river hotel. Three rooms, two nights.' },
  { speaker: 3, text: 'Yes, please. Nobody wants to share a room with Tom.' },
  { speaker: 2, text: 'Very funny. Okay, I will book the river hotel tonight.' },
  { speaker: 1, text: 'Great. What do we want to do there?' },
  {
    speaker: 3,
    text: "I'd love to see the castle on Saturday morning. And there's a concert in the evening. The tickets are sixty euros.",
  },
  { speaker: 2, text: 'Sixty euros for two hours on a hard chair?' },
  { speaker: 1, text: "Hmm, I'm not sure either. Can we decide that later?" },
  { speaker: 3, text: 'Okay, but not too late. They only had twenty tickets left.' },
  { speaker: 1, text: "What about the food? Tom, you can't eat nuts, right?" },
  { speaker: 2, text: 'Right, no nuts at all. Last time I ended up in the hospital.' },
  { speaker: 1, text: 'Anna, can you look for a restaurant for Friday evening?' },
  { speaker: 3, text: 'Sure, I will find one by Sunday.' },
  { speaker: 2, text: 'Is Ben coming as well?' },
  { speaker: 3, text: 'He said maybe. You know him. First he has to find somebody who takes the dog.' },
  { speaker: 1, text: "So we don't know yet. I'll see him on Friday, I will ask him then." },
  {
    speaker: 2,
    text: "Oh, hang on. I'm just looking at the trains again. The one at seven is full. The next one leaves at half past eight.",
  },
  { speaker: 3, text: 'I love that train already.' },
  { speaker: 1, text: 'Good, then we take the one at half past eight. Where do we meet?' },
  { speaker: 2, text: "At the main station, in front of the bakery. Let's say at eight." },
  { speaker: 3, text: "Eight o'clock, at the bakery. I'll be the one who is still asleep." },
  { speaker: 1, text: 'And when do we go back?' },
  { speaker: 2, text: "On Sunday, at three in the afternoon. So we're home at about seven." },
  { speaker: 1, text: 'Perfect. How much money should we take with us?' },
  { speaker: 3, text: "I took two hundred euros last time, and that was enough. But I didn't buy anything." },
  { speaker: 2, text: 'You can pay by card almost everywhere.' },
  { speaker: 1, text: 'Anna, could you bring your good camera? Mine is broken.' },
  { speaker: 3, text: "Of course. I'll put it in my bag right away, or I'll forget it." },
  { speaker: 1, text: 'And everybody needs a passport.' },
  { speaker: 2, text: 'Oh. I think mine is too old. I have to look at that today.' },
  { speaker: 3, text: "Tom! It's only three weeks from now!" },
  { speaker: 2, text: "I know, I know. I'll look for it right after this call." },
  { speaker: 1, text: "Okay. So the tickets are my job, I'll get them tomorrow." },
  { speaker: 2, text: "And tonight I'll take care of the hotel." },
  { speaker: 3, text: "And I look for a nice place to eat. It's going to be fun." },
  { speaker: 1, text: 'I think so too. I have to go, my next call starts in a minute.' },
  { speaker: 2, text: "Bye! Don't work too much." },
  { speaker: 3, text: 'Bye, you two.' },
];

export const MEETINGS: readonly Meeting[] = [
  { title: 'Launch planning', startedAt: '2027-01-11T09:30:00+01:00', lines: LAUNCH },
  { title: 'Interviews and budget', startedAt: '2027-01-12T14:00:00+01:00', lines: INTERVIEWS },
  { title: 'Trip to Prague', startedAt: '2027-01-13T09:00:00+01:00', lines: PRAGUE },
];

/** Who the others are, by the meeting's title. After the interviews, the user has not named anybody yet. */
export const SPEAKERS: Readonly<Record<string, Readonly<Record<number, string>>>> = {
  'Launch planning': { 2: 'Anna', 3: 'Ben' },
  'Interviews and budget': {},
  'Trip to Prague': { 2: 'Tom', 3: 'Anna' },
};

/** What the user told the assistant in chats, the oldest first. Where two of them differ, the newer one holds. */
export const NOTES: readonly Note[] = [
  { text: 'The wifi password at home is greenriver42.', at: '2026-12-23T09:12:00+01:00' },
  { text: 'Mrs Miller on the second floor has our spare key.', at: '2026-12-23T09:15:00+01:00' },
  { text: 'Tom is allergic to nuts.', at: '2026-12-23T18:40:00+01:00' },
  { text: "Dad's shoe size is 44.", at: '2026-12-24T10:05:00+01:00' },
  {
    text: "Grandma's pancakes: 250 g flour, half a litre of milk, 4 eggs, a pinch of salt. Let the dough rest for half an hour, then fry in butter.",
    at: '2026-12-25T11:30:00+01:00',
  },
  { text: "Anna's birthday is on March 3.", at: '2026-12-26T15:22:00+01:00' },
  { text: 'The wine we had at Christmas was the Riesling from the shop at the corner, 9 euros a bottle', at: '2026-12-26T20:10:00+01:00' },
  { text: 'my locker at the gym has the code 3815', at: '2026-12-28T17:45:00+01:00' },
  { text: 'Ben borrowed my drill.', at: '2026-12-28T19:02:00+01:00' },
  { text: 'The kitchen window is 118 cm wide and 140 cm high.', at: '2026-12-29T10:20:00+01:00' },
  { text: 'My passport is in the top drawer of the desk. It expires on August 8.', at: '2026-12-29T10:48:00+01:00' },
  { text: 'I want to paint the bedroom dark green.', at: '2026-12-29T21:15:00+01:00' },
  { text: "Ben's birthday is January 22, he'd like a book about the sea.", at: '2026-12-30T12:00:00+01:00' },
  { text: 'Our dentist is Dr. Weber, phone 030 555 0142.', at: '2026-12-30T14:33:00+01:00' },
  { text: 'The cat gets half a tin in the morning and half a tin in the evening, and never any milk.', at: '2026-12-31T11:07:00+01:00' },
  { text: 'New Year resolution: run twice a week, and less sugar.', at: '2027-01-01T13:30:00+01:00' },
  { text: 'The Italian restaurant on Main Street was far too loud. Not again.', at: '2027-01-02T22:05:00+01:00' },
  { text: 'The hotel in Hamburg is booked from February 26 to 28, booking number HX4820.', at: '2027-01-03T16:11:00+01:00' },
  { text: 'Summer holiday: the flight to Oslo has the booking code QF7T2M.', at: '2027-01-03T16:14:00+01:00' },
  { text: 'The printer takes ink number 56, black.', at: '2027-01-04T09:02:00+01:00' },
  { text: 'The door code of the office is 7391.', at: '2027-01-04T09:10:00+01:00' },
  { text: 'Idea for the app: warn shops before they run out of something.', at: '2027-01-04T15:40:00+01:00' },
  { text: 'our contact at Contoso is Laura Stein, she is only there until 3 pm', at: '2027-01-05T10:25:00+01:00' },
  { text: 'Contoso pays 14,500 euros for the first year.', at: '2027-01-05T10:27:00+01:00' },
  { text: 'I think the weekly report is a waste of time. Nobody reads it.', at: '2027-01-05T17:55:00+01:00' },
  { text: "Anna recommended a film, it's called The Long Winter.", at: '2027-01-06T20:31:00+01:00' },
  { text: 'The orchid needs water only every ten days.', at: '2027-01-07T08:15:00+01:00' },
  { text: 'The car is parked in Garden Street.', at: '2027-01-07T19:20:00+01:00' },
  { text: 'Ben brought the drill back, it is in the cellar now.', at: '2027-01-08T18:12:00+01:00' },
  { text: 'We have a new wifi password at home: bluelemon77', at: '2027-01-09T10:03:00+01:00' },
  { text: "Mum's plane lands on January 30 at 4:20 pm. I pick her up.", at: '2027-01-09T11:45:00+01:00' },
  {
    text: 'The Thai place next to the cinema is the best in town, and they have lots of things without meat.',
    at: '2027-01-09T22:40:00+01:00',
  },
  { text: 'Anna has stopped eating meat.', at: '2027-01-10T13:18:00+01:00' },
  { text: 'My bike has 28 inch wheels', at: '2027-01-10T15:50:00+01:00' },
  {
    text: 'The heating gets repaired on January 19, between 8 and 10 in the morning. Somebody has to be at home.',
    at: '2027-01-11T08:20:00+01:00',
  },
  { text: 'i got a new locker at the gym, the code is 6042', at: '2027-01-11T18:55:00+01:00' },
  { text: 'The plumber wanted 180 euros for half an hour!', at: '2027-01-12T09:30:00+01:00' },
  { text: "Contoso hasn't decided yet, Laura calls back on Thursday.", at: '2027-01-12T11:16:00+01:00' },
  { text: 'The car is on level 3 of the garage at the station.', at: '2027-01-12T19:04:00+01:00' },
  { text: 'I take a size M in shirts and L in coats.', at: '2027-01-13T08:22:00+01:00' },
];

export const TODOS: readonly Todo[] = [
  { content: 'Pay the electricity bill', due: '2027-01-08', flagged: true },
  { content: 'Take the books back to the library', due: '2027-01-11' },
  { content: 'Send the photos to Grandma', due: '2027-01-12' },
  { content: 'Call Maria', due: '2027-01-13 11:30', flagged: true },
  { content: 'Buy cat food', due: '2027-01-13' },
  { content: 'Take out the rubbish', due: '2027-01-13 19:00', repeats: 'weekly' },
  { content: 'Buy the train tickets to Prague', due: '2027-01-14' },
  { content: "Read Maria's contract", due: '2027-01-14' },
  { content: 'Write the invoice for December', due: '2027-01-15', flagged: true },
  { content: 'Call the insurance about the broken camera', due: '2027-01-18 10:00' },
  { content: 'Buy a present for Ben', due: '2027-01-20' },
  { content: 'Prepare the slides for the launch', due: '2027-01-21' },
  { content: 'Pay the rent', due: '2027-02-01', repeats: 'monthly' },
  { content: 'Paint the bedroom' },
  { content: 'Repair the light of the bike' },
  { content: 'Ask the boss about working from home' },
  { content: 'Call Contoso about the contract', due: '2027-01-12', done: true },
  { content: 'Book a table for Saturday', due: '2027-01-08', done: true },
  { content: 'Order new business cards', done: true },
  { content: 'Clean the coffee machine', due: '2027-01-10', done: true },
];

export const FILES: readonly TextFile[] = [
  {
    name: 'Minutes of the team meeting in December.md',
    text: `# Team meeting, 14 December 2026

Present: Anna, Ben, Sarah, Tom. Excused: nobody. Minutes: Sarah.

## Holidays
The office is closed from 24 December to 3 January. Whoever is on call writes it into the calendar by Friday. Ben takes the first week, Tom the second one.

## Support
We had 212 questions from customers in November, 40 more than in October. Most of them were about invoices. Anna suggests a page with the ten most common questions. Everybody likes the idea. Anna writes a first version by the end of January.

## Kitchen
The dishwasher is broken again. A repair costs 260 euros, a new one 480 euros. We buy a new one. Tom orders it.

## Summer party
The party will be on 25 June. We haven't found a place yet. Sarah asks at the boat club.

## Other things
- Parking spaces are for guests only from January on.
- The next team meeting is on 25 January at 10:00.`,
  },
  {
    name: 'Price list of the caterer.txt',
    text: `GOLDEN SPOON CATERING
Price list, valid from 1 January to 30 June 2027
All prices per person, without tax

Cold
Sandwiches, three kinds          6.50 euros
Cheese and fruit                 7.80 euros
Salad buffet                     9.20 euros

Warm
Vegetable curry with rice       11.50 euros
Chicken with potatoes           13.90 euros
Tomato soup with bread           5.40 euros

Sweet
Chocolate cake                   3.80 euros
Fruit salad                      3.20 euros

Drinks
Water, juice and coffee          4.50 euros
Wine and beer                    8.00 euros

Delivery within the city is free for orders above 300 euros. Below that it costs 35 euros.
For groups of 40 people or more we give a discount of 10 percent.
We need your order at least seven days before the event. You can change the number of people until two days before.
Plates and glasses are included. We collect them on the next morning.
If you cancel less than three days before the event, you pay half of the price.`,
  },
  {
    name: 'Rental contract.txt',
    text: `RENTAL CONTRACT

between Mr Robert Hansen (landlord) and the tenant, for the flat at 12 Garden Street, third floor on the left, with three rooms, a kitchen, a bathroom, a balcony and a cellar.

1. The contract begins on 1 May 2024. It has no fixed end.

2. The rent is 890 euros a month. In addition, the tenant pays 160 euros a month for heating and water. Both are due on the first working day of the month.

3. The tenant pays a deposit of 2,670 euros. The landlord pays it back within six months after the tenant has moved out.

4. The tenant can end the contract with a notice of three months, in writing.

5. Cats and other small animals are allowed. For a dog, the tenant has to ask the landlord first.

6. The tenant may paint the walls. When moving out, they have to be white again.

7. Small repairs up to 100 euros are paid by the tenant, all others by the landlord. Damage has to be reported at once.

8. Between 10 pm and 6 am there must be no noise.`,
  },
  {
    name: 'Packing list winter.txt',
    text: `Packing list for a weekend in winter

Clothes
- warm coat, scarf, hat and gloves
- two sweaters
- one pair of jeans, one pair of good trousers
- three pairs of thick socks
- underwear for three days
- pyjamas
- boots, and light shoes for the hotel

Bathroom
- toothbrush and toothpaste
- hand cream (forgot it last time!)
- pills against headaches
- plasters

Papers and money
- passport
- tickets, also on paper
- insurance card
- credit card and some cash

Other things
- phone and charger
- power bank
- book for the train
- umbrella
- water bottle
- earplugs

Before I leave
- turn down the heating
- water the plants
- give the key to Mrs Miller, she feeds the cat
- take out the rubbish
- close all windows`,
  },
  {
    name: 'CV Maria Lopez.txt',
    text: `MARIA LOPEZ
Software developer
Born on 17 May 1994 in Valencia, Spain
maria.lopez@example.com

Work
2021 to today: developer at Northwind, Berlin. Responsible for the databases of a shop with 300,000 customers. Led a team of three.
2018 to 2021: developer at a small company for hospital software in Hamburg. Built the system that plans the shifts of the nurses.
2017: six months as an intern at a newspaper in Madrid.

Education
2012 to 2017: computer science at the University of Valencia, with a master's degree. Thesis about fast search in large texts.

Languages
Spanish (first language), English (fluent), German (good), a little French

Skills
Databases, TypeScript, Python, testing, explaining difficult things in simple words

Free time
Climbing, playing the cello, cooking for too many people

References
Dr. Helen Fischer, head of development at Northwind, is happy to answer questions.`,
  },
  {
    name: 'Lecture notes sleep.md',
    text: `# Why we sleep
Lecture by Professor Klein, 18 November 2026

- Adults need seven to nine hours, teenagers nine to ten.
- A night has four to six cycles. Each takes about 90 minutes.
- Deep sleep comes mostly in the first half of the night. The body repairs itself then.
- Dreams come mostly in the second half. They help us to learn and to deal with feelings.

## What disturbs sleep
- Coffee: half of it is still in the blood after five to six hours. So no coffee after 2 pm.
- Alcohol: we fall asleep faster, but wake up more often.
- Bright light in the evening.
- A warm room. 18 degrees are best.

## Naps
Twenty minutes are enough. After more than half an hour we feel worse than before.

## Experiment
Students who slept after learning remembered 40 percent more words than those who stayed awake.

Question for the exam: explain the two processes that make us tired (the inner clock, and sleep pressure).

Book: "The Quiet Third" by M. Klein, chapters 2 to 4.`,
  },
  {
    name: 'Coffee machine manual.txt',
    text: `YOUR NEW COFFEE MACHINE
Short instructions

Before first use
Fill the tank with cold water. Put a cup below the outlet and let two cups of hot water run through.

Making coffee
1. Turn on the machine. Wait until the green light stops blinking.
2. Choose small, medium or large.
3. Press the round button. Press it again to stop early.

Cleaning
Empty the tray every day. Wash the milk tube with warm water after each use. Never put the tank into the dishwasher.
The machine needs descaling every two months, or when the orange light is on. Use one bag of powder for half a litre of water. It takes about 25 minutes.

Problems
Red light: the tank is empty, or it isn't in its place.
Red light that blinks: the tray is full.
No coffee comes out: the beans are stuck. Open the lid and stir them with a spoon.
The coffee is too thin: choose a finer setting of the mill, one step at a time.

The guarantee is two years. Service: 0800 555 0199, Monday to Friday, 9 am to 5 pm.`,
  },
  {
    name: 'Offer radio spots.txt',
    text: `City Radio 98.4
Advertising department

Berlin, 7 January 2027

Offer number 2027-031

Dear Anna,

thank you for your call. We are happy to make you the following offer for March:

20 spots of 20 seconds each, between 6 and 9 in the morning: 2,800 euros
20 spots of 20 seconds each, between 4 and 7 in the afternoon: 2,200 euros
Recording with a professional speaker: 450 euros

If you book both packages, the recording is free.

About 85,000 people listen to us in the morning and 60,000 in the afternoon. Most of them are between 30 and 55 years old.

We need your text two weeks before the first spot. You can listen to the recording and ask for changes once.

This offer is valid until 31 January 2027. All prices are without tax.

Kind regards
Peter Lang`,
  },
  {
    name: 'Travel expenses rules.md',
    text: `# Travel expenses

These rules hold for all employees from 1 January 2027.

**Before the trip.** Ask your team lead if the trip costs more than 500 euros. Book trains and hotels yourself.

**Trains.** Second class. First class only if the journey takes more than four hours.

**Flights.** Only if the train would take more than seven hours.

**Car.** You get 30 cents for each kilometre with your own car.

**Hotels.** Up to 120 euros a night, with breakfast. In Paris, London and Zurich up to 170 euros.

**Meals.** 14 euros for a day of more than eight hours, 28 euros for a full day. You don't need receipts for that.

**Not paid.** Minibar, parking tickets from the police, films in the hotel.

**After the trip.** Send the form and all receipts to Sarah within 30 days. You get the money with your next salary. Whoever is later has to ask the boss.`,
  },
  {
    name: 'Running plan.txt',
    text: `Ten kilometres in ten weeks
Plan for beginners, start on Monday, 4 January

Week 1: run 2 minutes, walk 2 minutes, eight times. Twice a week.
Week 2: run 3 minutes, walk 2 minutes, seven times. Twice a week.
Week 3: run 5 minutes, walk 2 minutes, five times. Twice a week.
Week 4: run 8 minutes, walk 2 minutes, four times. Three times a week.
Week 5: run 10 minutes, walk 1 minute, three times. Three times a week.
Week 6: run 15 minutes, walk 2 minutes, twice. Three times a week.
Week 7: run 25 minutes without a break. Three times a week.
Week 8: run 35 minutes. Three times a week.
Week 9: run 45 minutes. Three times a week.
Week 10: rest, two easy runs of 20 minutes, and the race on Sunday, 14 March.

Run so slowly that you can still talk. Take one free day between two runs. If a knee hurts, stop and rest for three days. Drink a glass of water before you start.

The race begins at 10:30 at the town hall. Register by 15 February, it costs 18 euros.`,
  },
];
