import { expect, it } from 'vitest';
import { factsIn, readFact } from './personal-facts.ts';

it.each([
  ['I live in Porto.', ['basics: I live in Porto.']],
  ['Good morning! i live in São Paulo now. What is the time there?', ['basics: I live in São Paulo now.']],
  ['I work for Northwind and Sons as a welder', ['work: I work for Northwind and Sons as a welder']],
  ['My daughter is called Mia. My birthday is on 3 May.', ['people: My daughter is called Mia.', 'basics: My birthday is on 3 May.']],
  ['I’m allergic to nuts', ['basics: I’m allergic to nuts']],
  ['I prefer tea to coffee.', ['preferences: I prefer tea to coffee.']],
  ['Please remember that I fly without luggage.', ['notes: I fly without luggage.']],
  ['remember that I live in Porto.', ['basics: I live in Porto.']],
  ['Remember that I’m a vegetarian, ok?', ['basics: I’m a vegetarian']],
  ['Hi Zelu, I live in the Netherlands.', ['basics: I live in the Netherlands.']],
  ['My daughter is called Mia and she’s four.', ['people: My daughter is called Mia and she’s four.']],
  ['Remember I don’t drink coffee', ['notes: I don’t drink coffee']],
  ['Don’t forget that my sister is vegan.', ['notes: My sister is vegan.']],
  ['Remember: the alarm code is 4711', ['notes: The alarm code is 4711']],
  ['Can you remember that I’m allergic to cats?', ['basics: I’m allergic to cats.']],
  ['Keep in mind that I work from home on Fridays', ['notes: I work from home on Fridays']],
  ['Remember for the future, no calls on friday evenings. today is fine', ['notes: No calls on friday evenings.']],
  ['Can you write to the school? Anything for them always in French please', ['preferences: Anything for them always in French']],
  ['Please never book a middle seat.', ['preferences: Never book a middle seat.']],
  [
    'I’m a freelance designer, so I pay for that myself. I play the cello in a quartet.',
    ['work: I’m a freelance designer, so I pay for that myself.', 'basics: I play the cello in a quartet.'],
  ],
  ['We have two kids and a dog.', ['people: We have two kids and a dog.']],
  ['my wife anna needs the car', ['people: My wife is called Anna.']],
  ['Ask Delyth, my accountant, to call them.', ['people: My accountant is called Delyth.']],
  ['Book the hall for May. The museum is shut on the 3rd, keep that in mind.', ['notes: The museum is shut on the 3rd']],
  ['My knee can’t take stairs. Please remember that.', ['notes: My knee can’t take stairs']],
  ['Remember: when I’m on shift, no calls before ten', ['notes: When I’m on shift, no calls before ten']],
  ['Remember that I can’t swim, so don’t suggest boats', ['notes: I can’t swim, so don’t suggest boats']],
  ['Use the formal form when you write to my tenants, always.', ['preferences: Use the formal form when you write to my tenants, always.']],
  ['And answer me in English even if I write in German.', ['preferences: Answer me in English even if I write in German.']],
  [
    'Remember that Mia is allergic to walnuts. Only walnuts, almonds are fine. Her aunt bans them all.',
    ['notes: Mia is allergic to walnuts. Only walnuts, almonds are fine.'],
  ],
  ['Write to Tom, he always forgets.', []],
  ['Answer Anna that I’m always late.', []],
  ['If I win, I’ll buy an island, make a note of that', []],
  ['Will she come? Remember that.', []],
  // What is to be done, holds for a day, or is told of nobody knows whom
  ['Remember to call Anna', []],
  ['Don’t forget the milk', []],
  ['Remember the drinks for the party', []],
  ['Remember: call Anna tomorrow', []],
  ['Remember that I have to call Anna', []],
  ['Remember that I’m in Rome next week', []],
  ['Remember that she likes tulips', []],
  // What is asked, planned, or said of others and of now
  ['Do I live in Porto?', []],
  ['Remember that time in Porto?', []],
  ['I live in fear of this meeting.', []],
  ['I work for two hours, then I rest.', []],
  ['I prefer to go by train to Porto.', []],
  ['My birthday is tomorrow.', []],
  ['My daughter is called every day by her school.', []],
  ['Anna lives in Porto.', []],
  ['If I live in Porto, I need a car.', []],
  ['You live in Porto.', []],
  ['Remember that song.', []],
  ['Remember no milk', []],
  ['He always says please.', []],
  ['I’m a big fan of Porto.', []],
  ['I’m a teacher’s nightmare.', []],
  ['I play the victim again.', []],
  ['Tom, my brother, died in May.', []],
  ['My son May come, my mum Friday.', []],
  ['I prefer this version to the last one.', []],
  ['How do I say this in French? I live in Porto.', []],
  ['Write an e-mail for Tom: I work for Northwind. My birthday is on 3 May.', []],
  ['My wife is called Eva and my son is called Leo.', ['people: My wife is called Eva', 'people: My son is called Leo.']],
  ['I work at Christmas.', []],
  ['I’m allergic to early meetings lol', []],
  ['I prefer Tuesday to Thursday.', []],
])('takes of "%s" the facts %j', (message, facts) => {
  expect(factsIn(message).map(({ section, text }) => `${section}: ${text}`)).toEqual(facts);
});

const OTHERS = 'I live in Berlin. I work for Contoso. Please remember that our bank has changed.';

it.each([
  `Here is the application of Leonie: ${OTHERS}`,
  `Can you summarise this? ${OTHERS}`,
  `Check this mail ${OTHERS}`,
  `${OTHERS} Could you translate that into German?`,
  `${OTHERS} What do you think?`,
  `Dear Ada, ${OTHERS}`,
  `hi ada, ${OTHERS}`,
  `${OTHERS} Kind regards, Leonie`,
  `Leonie wrote back. ${OTHERS}`,
  `My name is Leonie. ${OTHERS}`,
  `The new one\n${OTHERS}`,
  `“${OTHERS}”`,
])('takes nothing of what somebody else has written: "%s"', (message) => {
  expect(factsIn(message, ['Ada'])).toEqual([]);
});

it.each([
  ['Lives in Lisbon', 'home', 'Lisbon'],
  ['The user works at Northwind.', 'employer', 'Northwind'],
  ['Birthday: May 3rd', 'birthday', 'May 3rd'],
  ['My wife’s name is Eva', 'name of wife', 'Eva'],
  ['My son’s name is Tom', '', 'Tom'],
])('reads "%s" as the %s "%s"', (line, only, value) => {
  expect(readFact(line)).toMatchObject({ only, value });
});
