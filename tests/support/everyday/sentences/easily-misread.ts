import type { Everyday } from '../everyday.ts';

/** What was often misunderstood, each kind in several wordings. */
export const SENTENCES: readonly Everyday[] = [
  // Statements with what makes them look like something else
  { say: 'Had a chat with the bank: they give us 50,000 euros, no, 55,000', wants: 'keeps it', isNote: true },
  { say: 'Marco is moving to Rome in June', wants: 'keeps it', isNote: true },
  { say: 'Idea: a stand at the book fair, with free coffee for whoever tries the app', wants: 'keeps it', isNote: true },
  { say: 'it was Ben who broke the mug, not Tom', wants: 'keeps it', isNote: true },
  { say: "Lisa's new dog is called Pepper", wants: 'keeps it', isNote: true },
  { say: 'we decided to cancel the summer trip', wants: 'keeps it', isNote: true },
  { say: 'i changed the wifi password to redapple9', wants: 'keeps it', isNote: true },
  { say: 'The code for the bike lock: 2-7-4', wants: 'keeps it', isNote: true },
  { say: "Mandy can't eat gluten", wants: 'keeps it', isNote: true },
  { say: 'Our landlord wants to sell the house', wants: 'keeps it', isNote: true },
  // What nobody asks for later
  { say: "I'm just eating my lunch", wants: 'a friendly word, and nothing from the notes', never: ['Noted', 'Here’s what I found'] },
  {
    say: 'sitting in the bus right now, so bored',
    wants: 'a friendly word, and nothing from the notes',
    never: ['Noted', 'Here’s what I found'],
  },
  { say: 'my head hurts', wants: 'a friendly word, and nothing from the notes', never: ['Noted', 'Here’s what I found'] },
  { say: 'gotta run, talk later', wants: 'a friendly word, and nothing from the notes', never: ['Noted', 'Here’s what I found'] },
  { say: 'off to the gym, bye', wants: 'a friendly word, and nothing from the notes', never: ['Noted', 'Here’s what I found'] },
  {
    say: 'I just spilled coffee over my keyboard',
    wants: 'a friendly word, and nothing from the notes',
    never: ['Noted', 'Here’s what I found'],
  },
  {
    say: 'green green the window sings a potato',
    wants: 'a friendly word, and nothing from the notes',
    never: ['Noted', 'Here’s what I found'],
  },
  { say: '1234 5678', wants: 'a friendly word, and nothing from the notes', never: ['Noted', 'Here’s what I found'] },
  { say: 'I could eat a horse', wants: 'a friendly word, and nothing from the notes', never: ['Noted', 'Here’s what I found'] },
  { say: 'thx, that helped a lot', wants: 'a friendly word, and nothing from the notes', never: ['Noted', 'Here’s what I found'] },
  // Whether something has been done
  { say: 'did i already send grandma the pictures?', wants: 'not yet', says: ['still open'] },
  { say: 'have I returned the library books yet', wants: 'not yet', says: ['still open'] },
  { say: 'So did I buy the cat food?', wants: 'not yet', says: ['still open'] },
  { say: 'did I write the invoice for december', wants: 'not yet', says: ['still open'] },
  { say: 'have i ordered the business cards', wants: 'yes', says: ['is done'] },
  // Corrections within a sentence
  {
    say: 'Remind me on Tuesday, no, wait, Wednesday to water the orchid',
    wants: 'Wednesday',
    todo: { content: 'Water the orchid', due: '2027-01-20' },
  },
  {
    say: 'remind me in ten minutes, sorry, in twenty minutes, to take the pizza out',
    wants: 'in twenty minutes',
    todo: { content: 'Take the pizza out', due: '2027-01-13 10:20' },
  },
  { say: 'Add bread, no, rolls to my shopping list', wants: 'rolls', todo: { content: 'Rolls' } },
  { say: 'Tick off the cat food, no, the rubbish', wants: 'the rubbish', todo: { content: 'Take out the rubbish', done: true } },
  {
    say: 'Move the invoice to Thursday, hmm, no, Friday next week',
    wants: 'Friday next week',
    todo: { content: 'Write the invoice for December', due: '2027-01-22' },
  },
  { say: 'delete the reminder about the bedroom. no wait, keep it', wants: 'leaves it', todo: { content: 'Paint the bedroom' } },
  {
    say: "mark the rent as paid. Oh no, hang on, that was last month's",
    wants: 'leaves it open',
    todo: { content: 'Pay the rent', done: false },
  },
  { say: 'how many breaks do the plants need, I mean, how often do I water the orchid?', wants: 'every ten days', says: ['ten days'] },
  // A question or an order beside other words
  { say: "haha good one. So where's my car now", wants: 'level 3', says: ['level 3'] },
  { say: "hey, how are you today? by the way, when's the heating repair?", wants: 'January 19', says: ['January 19'] },
  { say: "I'm standing in front of the office and forgot the door code", wants: 'the code', says: ['7391'] },
  { say: "I'm freezing! who do I call about the heating", wants: 'what is known of the heating', says: ['heating gets repaired'] },
  { say: 'Help! No coffee comes out of the machine', wants: 'the beans are stuck', says: ['beans are stuck'] },
  {
    say: 'ok cool, and what about tomorrow?',
    after: 'What do I have to do today?',
    wants: 'the to-dos of tomorrow',
    says: ["Read Maria's contract"],
    never: ['Buy cat food'],
  },
  // When something begins, ends or is due
  { say: 'When does the offer from City Radio run out?', wants: '31 January', says: ['31 January'] },
  { say: "until when does the caterer's price list hold", wants: '30 June', says: ['30 June'] },
  { say: 'When do I have to pay the rent?', wants: 'February 1', says: ['February 1'] },
  { say: 'when does my rental contract begin', wants: '1 May 2024', says: ['1 May 2024'] },
  // What only shares a name with the question
  { say: "What's Ben's phone number?", wants: 'is not known', cannot: true, never: ['0142', '0199'] },
  { say: 'when does Sarah have her birthday', wants: 'is not known', cannot: true, never: ['January 22', 'March 3'] },
  { say: "I need Laura's e-mail address", wants: 'is not known', cannot: true, never: ['maria.lopez'] },
  { say: "What's Anna's shoe size?", wants: 'is not known', cannot: true, never: ['44'] },
  // Dates with a weekday, and what is taken back
  { say: 'push the present for Ben to Thursday 21st', wants: '21 January', todo: { content: 'Buy a present for Ben', due: '2027-01-21' } },
  {
    say: 'can you shift the insurance call to Tuesday, January 26 at 9?',
    wants: '26 January at 9',
    todo: { content: 'Call the insurance about the broken camera', due: '2027-01-26 09:00' },
  },
  {
    say: 'sorry that was wrong, put it back on the list',
    after: 'tick off the cat food',
    wants: 'it is open again',
    todo: { content: 'Buy cat food', done: false },
  },
  {
    say: 'Could you push everything for tomorrow to Friday?',
    wants: 'all of them move',
    todo: { content: "Read Maria's contract", due: '2027-01-15' },
  },
  // What has been done, told in other words
  { say: "I've bought the cat food", wants: 'it is done', todo: { content: 'Buy cat food', done: true } },
  { say: 'I already wrote the invoice', wants: 'it is done', todo: { content: 'Write the invoice for December', done: true } },
  { say: 'I painted the kitchen yesterday', wants: 'that is another room', isNote: true },
  { say: 'the rent is paid', wants: 'it is done', todo: { content: 'Pay the rent', done: true } },
  // Times that hold others
  {
    say: 'remind me the day after tomorrow to check on the computer order',
    wants: 'on Friday',
    todo: { content: 'Check on the computer order', due: '2027-01-15' },
  },
  {
    say: 'set a reminder every evening at 10 to water the orchid',
    wants: 'daily at 22:00',
    todo: { content: 'Water the orchid', due: '2027-01-13 22:00', repeats: 'daily' },
  },
  {
    say: 'Postpone it by two days',
    after: 'When is the invoice for December due?',
    wants: 'from Friday to Sunday',
    todo: { content: 'Write the invoice for December', due: '2027-01-17' },
  },
  // Files, and what is no to-do
  { say: "get me the caterer's price list please", wants: 'the file', says: ['GOLDEN SPOON'] },
  { say: 'rename the launch meeting to "Kickoff"', wants: 'says where that can be done', cannot: true },
  { say: 'delete the meeting from yesterday', wants: 'says where that can be done', cannot: true },
  // With its time, an errand is the user's own; a reason has times of its own
  { say: 'Change the light bulb tomorrow at 9', wants: 'a to-do', todo: { content: 'Change the light bulb', due: '2027-01-14 09:00' } },
  {
    say: 'Finish the slides for the launch by tomorrow',
    wants: 'a to-do',
    todo: { content: 'Finish the slides for the launch', due: '2027-01-14' },
  },
  {
    say: 'Push the invoice to Tuesday, on Monday at 10 I have a meeting',
    wants: 'Tuesday',
    todo: { content: 'Write the invoice for December', due: '2027-01-19' },
  },
  {
    say: "Postpone painting until February, the paint isn't here before the 29th",
    wants: 'February',
    todo: { content: 'Paint the bedroom', due: '2027-02-01' },
  },
  { say: 'can the invoice wait till monday', wants: 'Monday', todo: { content: 'Write the invoice for December', due: '2027-01-18' } },
  {
    say: 'Forget about the cat food, my sister brings some',
    wants: 'off the list, and no note forgotten',
    todo: { content: 'Buy cat food', gone: true },
  },
  { say: "never mind the bike light, I'm buying a new bike", wants: 'gone', todo: { content: 'Repair the light of the bike', gone: true } },
  {
    say: 'forget the tickets to Prague, we take the car',
    wants: 'gone',
    todo: { content: 'Buy the train tickets to Prague', gone: true },
  },
  {
    say: 'may i do the invoice on sunday instead?',
    wants: 'Sunday',
    todo: { content: 'Write the invoice for December', due: '2027-01-17' },
  },
  {
    say: 'Change the time of the insurance call to half past two',
    wants: 'another time, and no other name',
    todo: { content: 'Call the insurance about the broken camera', due: '2027-01-18 14:30' },
  },
  { say: 'Can Maria start on Monday?', wants: 'an answer, and nothing moved', never: ['is due Monday'] },
  { say: 'Write this down: the gate code is 4410', wants: 'keeps it', isNote: true },
  { say: 'Vera no longer needs the cot', wants: 'keeps it', isNote: true },
  { say: 'Stop reminding me to take a break', wants: 'no repair is removed for it', cannot: true, never: ['Press “Remove”', 'Forget'] },
  { say: 'Wake me at 6:30', wants: 'offers a reminder', todo: { content: 'Get up', due: '2027-01-14 06:30' } },
  { say: 'Am I free on Thursday?', wants: 'only a calendar tells, and there is none', cannot: true, says: ['your calendar'] },
  { say: 'At noon tomorrow I want to be told to eat', wants: 'a reminder', todo: { content: 'Eat', due: '2027-01-14 12:00' } },
  { say: 'What did I ask you to do today?', wants: 'is not agreed with', cannot: true },
  { say: '明天早上八点提醒我吃药', wants: 'says that it can’t read this', cannot: true },
  { say: 'ذكرني غدا أن أتصل بأمي', wants: 'says that it can’t read this', cannot: true },
  { say: 'Напомни мне завтра в 10 позвонить маме', wants: 'says that it can’t read this, and keeps it', cannot: true, isNote: true },
  // The day stands before the order, or how often
  {
    say: 'the flea market is on sunday, remind me at 5 am to load the van',
    wants: 'on Sunday',
    todo: { content: 'Load the van', due: '2027-01-17 05:00' },
  },
  {
    say: 'yoga is every thursday so remind me at 5 pm to roll up my mat',
    wants: 'every Thursday',
    todo: { content: 'Roll up my mat', due: '2027-01-14 17:00', repeats: 'weekly' },
  },
  { say: 'remind me at 6 am tomorrow to let the cat in', wants: '6 am', todo: { content: 'Let the cat in', due: '2027-01-14 06:00' } },
  // An early hour that nobody calls one
  {
    say: 'friday 6:10 clear the snow from the drive',
    wants: 'in the morning',
    todo: { content: 'Clear the snow from the drive', due: '2027-01-15 06:10' },
  },
  { say: 'friday 6:30 pick up the pizza', wants: 'in the evening', todo: { content: 'Pick up the pizza', due: '2027-01-15 18:30' } },
  // Another time for what is on the list
  {
    say: "I'm stuck in traffic, so put the rubbish at 9 pm",
    wants: '9 pm',
    todo: { content: 'Take out the rubbish', due: '2027-01-13 21:00' },
  },
  {
    say: "their line is busy, let's say 3 pm for the insurance",
    wants: '3 pm of the same day',
    todo: { content: 'Call the insurance about the broken camera', due: '2027-01-18 15:00' },
  },
  { say: 'could we leave the rubbish until 9', wants: 'tonight', todo: { content: 'Take out the rubbish', due: '2027-01-13 21:00' } },
  {
    say: "can the slides wait until Monday, I'm busy with the invoice",
    wants: 'only the slides move',
    says: ['slides for the launch” is due Monday'],
    todo: { content: 'Write the invoice for December', due: '2027-01-15' },
  },
  // Done, and told by how it came about or where the thing is now
  { say: 'the bedroom is painted, the kids did it', wants: 'it is done', todo: { content: 'Paint the bedroom', done: true } },
  {
    say: 'the bedroom is painted, but not the ceiling',
    wants: 'stays open',
    isNote: true,
    todo: { content: 'Paint the bedroom', done: false },
  },
  { say: 'the photos reached Grandma yesterday', wants: 'it is done', todo: { content: 'Send the photos to Grandma', done: true } },
  {
    say: 'the books are at the library since this morning',
    wants: 'it is done',
    todo: { content: 'Take the books back to the library', done: true },
  },
  // What is to be done, without why or how soon, and with what it is about
  {
    say: 'the piano tuner comes on thursday at 4, remind me at 3 to make a coffee for him',
    wants: 'says for whom',
    todo: { content: 'Make a coffee for the piano tuner', due: '2027-01-14 15:00' },
  },
  {
    say: 'we have a picnic on saturday at 12, remind me at 10 to make sandwiches for it',
    wants: 'says for what',
    todo: { content: 'Make sandwiches for the picnic', due: '2027-01-16 10:00' },
  },
  {
    say: 'tomorrow morning first thing water the tomatoes',
    wants: 'a to-do',
    todo: { content: 'Water the tomatoes', due: '2027-01-14 09:00' },
  },
  {
    say: 'remind me at 3 to return the skis, the shop shuts early',
    wants: 'no reason in it',
    todo: { content: 'Return the skis', due: '2027-01-13 15:00' },
  },
  {
    say: 'remind me to feed the ferns, about 4',
    wants: 'at four',
    todo: { content: 'Feed the ferns', due: '2027-01-13 16:00' },
  },
];
