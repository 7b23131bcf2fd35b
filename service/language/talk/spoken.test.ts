import { expect, it } from 'vitest';
import { heardIn } from '../../../tests/support/everyday/heard.ts';
import { languageReader as reader } from '../reader.ts';
import { newTasks } from './same-tasks.ts';
import { isSpokenQuestion } from './spoken-questions.ts';
import { tasksIn } from './spoken-requests.ts';
import { spokenSentences } from './spoken-sentences.ts';

/** Sentences that follow each other, each with the one who says it: "2: Sure." */
async function talk(...lines: string[]) {
  const sentences = await Promise.all(
    lines.map((line, at) => {
      const [, speaker = '1', text = ''] = /^(?:(\d): )?(.+)$/.exec(line) ?? [];
      const heard = text
        .split(' ')
        .map((word, place) => ({ text: word, startMs: at * 9000 + place * 300, endMs: at * 9000 + place * 300 + 300, certainty: -900 }));
      return spokenSentences(heard, reader).then((said) => said.map((each) => ({ ...each, speaker: Number(speaker) })));
    }),
  );
  return sentences.flat();
}
const tasksOf = async (...lines: string[]) =>
  (await newTasks(await tasksIn(await talk(...lines), reader), [], reader)).map(({ task }) => task);

it.each<[said: string, ...tasks: string[]]>([
  ['I will send the report by Friday.', 'send the report by Friday'],
  ['Okay, I’ll also book the room for Monday.', 'book the room for Monday'],
  ['And tonight I will book the hotel.', 'book the hotel tonight'],
  ['We need to check the numbers again, because they look wrong.', 'check the numbers'],
  ['Please write the minutes, and I will print them for everybody.', 'write the minutes', 'print the minutes for everybody'],
  ['Count me in for the cooking.', 'help with the cooking'],
  ['Put me down for brownies.', 'bring brownies'],
  ['I can lend you my tent.', 'lend you my tent'],
  ['I’ll call the city and ask if we need a permit.', 'call the city and ask if we need a permit'],
  ['I’ll write the new lease, anyway, and send it to you.', 'write the new lease and send it to you'],
  ['I’ll drive over on Friday, swap the two bad ones, and have a look at the — ah, no.', 'drive over on Friday, swap the two bad ones'],
  ['I’ll do the fan, I’m the only one who fits behind there.', 'do the fan'],
  ['I’m emailing the landlord tomorrow.', 'email the landlord tomorrow'],
  ['I’ll send the samples out on Monday, and people have them over Easter.', 'send the samples out on Monday'],
  ['I’ll ring the guide, then, and the ferry.', 'ring the guide and the ferry'],
  ['You’ll have a draft by Friday.', 'give you a draft by Friday'],
  ['You’ll have to wait until Friday.'],
  ['I’ll come over and talk to the crew on Friday.', 'talk to the crew on Friday'],
  ['I’ve got to run, I’m fetching the kids from school.'],
  ['I’ve brought the numbers, and I’ll keep it short.'],
  ['I’ll take you through the three models.'],
  ['I still need to ask the vet about the pills.', 'ask the vet about the pills'],
  ['I’ll have to ring the insurance about the van.', 'ring the insurance about the van'],
  ['I’d better call the landlord about the heating.', 'call the landlord about the heating'],
  ['You do have lovely neighbors.'],
  ['Ask the caterer about nuts, please.', 'ask the caterer about nuts'],
  ['I’ll order three, no, wait, four chairs.', 'order four chairs'],
  ['I will talk to the boss about the raise.', 'talk to the boss about the raise'],
  ['I will talk to the company about that.', 'talk to the company'],
  ['You do the keys and I’ll do the flowers.', 'do the keys', 'do the flowers'],
  ['So I’ll ring the council and find out.', 'ring the council'],
  ['I’ll go on one of those sites and get a few quotes.', 'get a few quotes'],
  ['I’ll shut the window on Sunday.', 'shut the window on Sunday'],
  ['Shut the window, please.'],
  ['I’ll play you something on the accordion.'],
  ['Please give Asha a hug.'],
  ['I could ask my nephew.'],
  ['I’ll let the bank know, or we’ll have the police here.', 'let the bank know, or we’ll have the police here'],
  ['I will be there at nine.'],
  ['Can you hear me now?'],
  ['Please go on.'],
  ['Yes, please, nobody wants to share a room.'],
  ['I will do that.'],
  ['I will talk to you later.'],
  ['I will ask him then.'],
  ['I will put the book in my bag right away.'],
  ['Hang on, I’ll turn the radio down.'],
  ['I’ll put the kettle on.'],
  ['What can you tell about the report?'],
  ['The report was late again last week.'],
  ['We will need more time for this.'],
])('reads what is to be done: "%s"', async (said, ...tasks) => {
  expect(await tasksOf(said)).toEqual(tasks);
});

it.each<[what: string, lines: string[], tasks: string[]]>([
  ['asked and taken on', ['1: Can you order the computer?', '2: Yes, I’ll do it by Monday.'], ['order the computer by Monday']],
  ['asked, and nobody takes it on', ['1: Can you order the computer?', '2: We have one.', '2: It’s new.'], []],
  ['asked and refused', ['1: Can you order the computer?', '2: No, I can’t.'], []],
  [
    'asked again to what somebody has said',
    ['1: We need new chairs.', '1: Can you add that to the list?', '2: Sure.'],
    ['add the new chairs to the list'],
  ],
  [
    'left to whoever wants to',
    ['1: Somebody has to pick up Mr. Abbott.', '1: He won’t walk that hill.', '2: I go right by him.', '2: I’ll get him.'],
    ['pick up Mr. Abbott'],
  ],
  ['taken from a question', ['1: Who brings the projector?', '2: Leave that to me.'], ['bring the projector']],
  ['offered', ['1: Shall I ask Jan about the van?', '2: Yes, please.'], ['ask Jan about the van']],
  ['refused by whom it is for', ['1: I’ll fix the roof on Saturday.', '2: You won’t.'], []],
  ['promised with a word for a thing', ['1: The payment page is broken.', '2: I’ll fix it by Friday.'], ['fix the payment page by Friday']],
  ['promised with a word for somebody', ['1: My sister knows a good vet.', '2: I’ll call her tomorrow.'], ['call your sister tomorrow']],
  [
    'promised for somebody whose name only ends a sentence',
    ['1: One boat is Anna’s.', '1: The other one’s Gordon.', '2: I’ll drive him to the station.'],
    ['drive Gordon to the station'],
  ],
  ['said as a worry', ['1: If we move it to August, we’ll lose half the children.', '2: Maybe.'], []],
  ['promised with a word for what nobody has named', ['1: It’s late.', '2: I’ll fix it by Friday.'], []],
  [
    'asked, and taken on after more was said about it',
    ['1: Could one of you print the tickets?', '2: How many?', '1: Sixty.', '3: Our printer’s out of ink.', '2: I can do it at work.'],
    ['print the tickets'],
  ],
  [
    'promised for what only another sentence names',
    ['1: The parents have to sign the form again.', '2: I’ll get those out by Friday.'],
    ['get those out by Friday (“The parents have to sign the form again”)'],
  ],
  [
    'to be told to somebody',
    ['1: The sofa goes on Monday.', '2: I’ll tell the caretaker.'],
    ['tell the caretaker (“The sofa goes on Monday”)'],
  ],
  [
    'to be asked, with the question',
    ['1: Does the school let us use the car park?', '2: No idea.', '1: I’ll ask Mr Dolan.'],
    ['ask Mr Dolan (“Does the school let us use the car park?”)'],
  ],
  [
    'said with its reason',
    ['1: They want to pick on Thursday.', '2: I’ll have to ring Lorna, because she’s got eighteen pickers down for Friday.'],
    ['ring Lorna, because she’s got eighteen pickers down for Friday'],
  ],
  [
    'only known to those who were there',
    ['1: I like that.', '2: Me too.', '1: It was raining.', '2: It was.', '1: And cold.', '2: Oh yes.', '1: I’ll tell Pichler.'],
    [],
  ],
  ['to be done for a man', ['1: Jonas is at the station with Anna.', '2: I’ll fetch him on Sunday.'], ['fetch Jonas on Sunday']],
  ['to be done for him, and not for her', ['1: Anna’s at the station.', '2: I’ll fetch him on Sunday.'], []],
  ['said with an aside', ['1: I’ll chase the deposit this week, the secretary’s lovely.'], ['chase the deposit this week']],
  ['for somebody else', ['1: Can somebody else read the labels first?', '2: Sure.'], ['read the labels']],
  ['what nobody has done yet', ['1: We still haven’t paid the electrician.', '2: I’ll do it tonight.'], ['pay the electrician tonight']],
  ['what others want done', ['1: I’d have to ask the doctor.', '2: Would you?', '1: Yes.'], ['ask the doctor']],
  ['asked as if it were known', ['1: You’re still okay to collect the keys?', '2: Yeah, on Monday.'], ['collect the keys on Monday']],
  [
    'offered, and promised after a question',
    ['1: I could show the letter to my lawyer.', '2: Does she know about rents?', '1: She does. I’ll do that.'],
    ['show the letter to my lawyer'],
  ],
  ['no longer possible', ['1: I’ll drive the van.', '2: On Sunday?', '1: Oh. Then I can’t drive the van.'], []],
  [
    'promised for a thing of which more was said',
    ['1: I have an old ladder.', '1: It’s got some paint on it.', '1: I’ll bring that on Monday.'],
    ['bring the old ladder on Monday'],
  ],
  ['being done', ['1: Can you put the date in the calendar?', '2: I’m doing it right now.'], []],
  [
    'promised for two that were named before',
    ['1: The screen has a tear in it.', '2: My uncle can sew that.', '2: I’ll take it to him on Sunday.'],
    ['take the screen to my uncle on Sunday'],
  ],
  [
    'promised with a word for somebody who isn’t there',
    [
      '1: Faisal, you went to the library?',
      '2: I did.',
      '1: My sister-in-law works there.',
      '2: That’s Faisal’s chair.',
      '1: I’ll call her.',
    ],
    ['call my sister-in-law'],
  ],
  ['refused', ['1: I’ll take the bus to the clinic.', '2: You’re not taking the bus.'], []],
  ['done while people talk', ['1: I’ll text the caterer right now.', '2: Great.'], []],
  ['not needed any more', ['1: I’ll ask Steve about his car.', '2: You can have ours.', '1: Then I don’t need to ask Steve.'], []],
  [
    'asked for, and promised with its day',
    ['1: I want that in writing, for the board.', '2: You’ll have it tomorrow.'],
    ['get it to you tomorrow (“I want that in writing, for the board”)'],
  ],
  [
    'promised for a day that was just named',
    ['2: Nina is having her knee done.', '1: Second and third of March.', '1: I’ll put that in the plan.'],
    ['put that in the plan (“Second and third of March”)'],
  ],
  [
    'to be found out',
    ['1: Do we have to print receipts?', '2: That depends on the amount.', '3: No clue.', '1: I’ll find that out by Friday.'],
    ['find that out by Friday (“Do we have to print receipts?”)'],
  ],
  [
    'asked about, and promised',
    ['2: I need half a page.', '2: And the terminals, did you sign that?', '1: Not yet.', '1: I’ll sign it tomorrow.'],
    ['sign it tomorrow (“The terminals, did you sign that?”)'],
  ],
  [
    'promised to be somewhere by its day',
    ['1: I need the parcel.', '2: I’ll have it in the post by Monday.'],
    ['have the parcel in the post by Monday'],
  ],
  ['done at once', ['1: I’ll put the address in the chat.', '1: There you go.'], []],
  [
    'offered on a condition',
    ['1: I can throw in two cradles if you take ten phones.', '2: We need four.', '1: Then let me see what I can do.'],
    [],
  ],
  ['left to somebody', ['1: Leave the lights to me.'], ['take care of the lights']],
  [
    'promised with words for two things',
    [
      '1: Who’s got the spare key?',
      '2: I do.',
      '2: I’ll drop it through your letterbox.',
      '1: Anna’s flight lands at six.',
      '2: I’ll pick her up.',
    ],
    ['drop the spare key through your letterbox', 'pick Anna up'],
  ],
  ['put off', ['1: I’ll call the vet on Monday.', '1: No, wait, on Tuesday.'], ['call the vet on Tuesday']],
  ['about a sum, not a thing', ['1: That would be great, they’re eighty quid new.', '2: I’ll bring it on Sunday.'], []],
  ['dropped', ['1: I’ll order a speed bump.', '2: It’s a dirt road.', '1: Oh, scrap that.'], []],
  [
    'moved, told with a name for whom it points at',
    ['I will call the designer on Monday.', 'She is away.', 'I’ll call her on Thursday instead.'],
    ['call the designer on Thursday'],
  ],
  ['left to somebody else', ['I will call the designer.', 'Forget the call, Tom calls.'], []],
])('reads what is %s', async (_, lines, tasks) => {
  expect(await tasksOf(...lines)).toEqual(tasks);
});

it('comes back to what was asked when somebody takes it on', async () => {
  const sentences = await talk('1: Can you order the computer?', '2: When do you need it?', '1: On Monday.', '2: Sure, I’ll order it.');
  const from = (place: number) => tasksIn(sentences, reader, sentences[place]?.startMs);
  expect(await tasksIn(sentences.slice(0, 3), reader)).toEqual([]);
  expect((await from(3)).map(({ said }) => said)).toContain(sentences[0]);
});

it.each([
  [
    'Launch planning',
    'fix the four serious problems by Friday',
    'send me the list of open problems today',
    'change the web page tomorrow',
    'write the text for the newspapers',
  ],
  ['Interviews and budget', 'write the contract by Thursday', 'order the computer by the end of the month'],
  ['Trip to Prague', 'buy the tickets tomorrow', 'give you the money on the train', 'look for a restaurant for Friday evening by Sunday'],
])('finds in the sound of “%s” what was promised and asked for', async (title, ...tasks) => {
  const sentences = (await heardIn(title, reader)).flatMap((said) =>
    (said.sentences ?? []).map((each) => ({ ...each, source: said.source })),
  );
  const found = (await newTasks(await tasksIn(sentences, reader), [], reader)).map(({ task }) => task);
  expect(tasks.filter((task) => !found.includes(task))).toEqual([]);
});

it('makes nothing of words that were only guessed', async () => {
  const sentences = await talk('I will send the report.');
  expect(
    await tasksIn(
      sentences.map((said) => ({ ...said, certainty: -20_000 })),
      reader,
    ),
  ).toEqual([]);
});

it.each([
  ['get the tickets tomorrow', 'buy the tickets for all three of us', false],
  ['draft the contract', 'write the contract for the developer', false],
  ['read the contract', 'write the contract', true],
  ['send the report to anna', 'send the report to the bank', true],
  ['ask Hamish', 'make Hamish a little script', true],
])('"%s" after "%s" is another thing to do: %s', async (task, known, isNew) => {
  expect(await newTasks([{ task }], [known], reader)).toHaveLength(Number(isNew));
});

it.each([
  ['write the contract and call the candidate', 'write the contract for the developer', ['call the candidate']],
  ['write the contract for the developer', 'write the contract and call the candidate', []],
  ['ring them (“We order plates and rent the tent”)', 'order plates', ['ring them (“We order plates and rent the tent”)']],
])('leaves of “%s” after “%s” what is new', async (task, known, left) => {
  expect(await newTasks([{ task }], [known], reader)).toEqual(left.map((task) => ({ task })));
});

it.each([
  ['what time does the train leave', true],
  ['so when do we meet', true],
  ['and who is going to pay for that', true],
  ['how much money is left for the party', true],
  ['is the budget final', true],
  ['have we told the customer', true],
  ['who presents step two', true],
  ['what happens if nobody comes', true],
  ['who knows what they want', false],
  ['what happened was that the train left', false],
  ['have a nice weekend', false],
  ['when we arrive the shop is closed', false],
  ['what i like is the color', false],
  ['how are you today', false],
  ['can you hear me', false],
  ['can you send the report', false],
  ['do the same thing again', false],
  ['the train leaves at ten', false],
  ['why not', false],
])('"%s": a question is %s', (words, isQuestion) => {
  expect(isSpokenQuestion(words)).toBe(isQuestion);
});
