import type { Everyday } from '../everyday.ts';

/** A polite consultant who learned English late: whole sentences, long ones, with a reason before or after the request. */
export const SENTENCES: readonly Everyday[] = [
  // Questions
  {
    say: 'Good morning, I am just writing an e-mail to our investors and I want to be completely sure: at which date have we agreed that the product will be launched?',
    wants: 'the launch date, 15 March',
    says: [['15 Mar', 'March 15', 'Mar 15', '15th March', '15th of March', 'fifteenth of March', '2027-03-15']],
  },
  {
    say: 'A custmer has asked me what it will cost him per month, and I dont want to tell him something wrong, so please be so kind and say me the price which we decided at the end.',
    wants: 'nine euros a month',
    says: [['9 euro', 'nine euro', '€9', '€ 9', '9 €', '9€', 'EUR 9', '9 EUR']],
  },
  {
    say: 'I must explain to our finance department how much money is there for the advertising in spring, but in my memory there are two different numbers. Which one is the correct one?',
    wants: 'six thousand euros, as Anna corrected herself',
    says: [['6,000', '6000', '6 000', '6.000', 'six thousand', '6k']],
  },
  {
    say: 'Could you please inform me who of us has taken the responsibility for the serious problems before the launch, and until which day he wants to be finished with them?',
    wants: 'Ben, by Friday',
    says: ['Ben', ['Friday', 'end of the week', 'end of this week', '15 Jan', 'January 15', 'Jan 15', '15th']],
  },
  {
    say: 'I would like to know who had the idea that we make the party in the office and not in the hotel, because I find that this person deserves a compliment.',
    wants: 'Anna',
    says: ['Anna'],
  },
  {
    say: 'As I am not a person who gets up easily, I have to plan my morning very well. At what time is our train to Prague leaving?',
    wants: 'half past eight, as the one at seven is full',
    says: [['8:30', '8.30', 'half past eight', 'half past 8', 'eight thirty']],
  },
  {
    say: 'I am thinking about to bake a cake with almonds for the travel to Prage, but I remember darkly that it would be dangerous for sombody. Who was it?',
    wants: 'Tom, who is allergic to nuts',
    says: ['Tom'],
  },
  {
    say: 'The IT department wants to prepare the account for Maria in time, and therfore they are asking me since when she will be working by us. Can you help me whit that?',
    wants: '1 April, not 1 March',
    says: [['1 Apr', 'April 1', 'Apr 1', '1st April', '1st of April', 'first of April', 'April first', '2027-04-01']],
  },
  {
    say: 'Before I am calling the company Contoso, I should know with whom I have to speak there and how long in the day this person is reachable.',
    wants: 'Laura Stein, until 3 pm',
    says: ['Laura', ['3 pm', '3pm', '3 p.m', '15:00', '3:00', "three o'clock", 'three in the afternoon']],
  },
  {
    say: 'My boss is asking whether he can already open the bottle of champagne because of Contoso. What may I answer to him?',
    wants: "not yet: Contoso hasn't decided, Laura calls back on Thursday",
    says: [['yet', 't decided', 'undecided', 't signed', 'Thursday', 'tomorrow', 'too early', 'too soon', 'wait']],
  },
  {
    say: 'It is a little bit embarrassing for me, but I have forgotten where I have left my car, and in one hour I have to drive to a customer.',
    wants: 'level 3 of the garage at the station',
    says: [
      ['level 3', 'level three', 'third level', '3rd level'],
      ['garage', 'station'],
    ],
  },
  {
    say: 'In February I will have to sleep two nights in Munich for a project, and of course I do not want to pay it from my own pocket. How expensive may the hotel be?',
    wants: '120 euros a night',
    says: ['120'],
  },
  {
    say: 'I am considering to search for a bigger flat, so it would interest me how long before I must inform Mr Hansen when I want to move out.',
    wants: 'three months, in writing',
    says: [['three month', 'three-month', '3 month', '3-month']],
  },
  {
    say: 'We will be aproximately fifty persons at the party, and I was thinking to order the food by Golden Spoon. Do they make a discout for such a big group?',
    wants: 'yes, 10 percent from 40 people on',
    says: [['10 percent', '10 per cent', '10%', '10 %', 'ten percent', 'ten per cent']],
  },
  {
    say: 'For Prague everybody needs the passport, and I am already a little nervous. Where have I put mine, and will it be still valid in February?',
    wants: 'in the top drawer of the desk, valid until 8 August',
    says: ['drawer', ['Aug', 'yes', 'valid']],
  },
  {
    say: 'I would like to invite Anna for a dinner, and since some days she is not eating meat any more. Do you know perhaps a restaurant in the town which would be suitable for her?',
    wants: 'the Thai place next to the cinema',
    says: ['Thai'],
  },
  {
    say: 'Because I do not want to leave the office with a bad conscience, would you please show me which things I have still to do today?',
    wants: "today's to-dos: Maria, cat food, rubbish (those that are late may be there as well)",
    says: ['Maria', 'cat food', 'rubbish'],
    never: ['Pay the rent', 'business cards'],
  },
  {
    say: 'I fear that I was a bit lazy in the last days. Which of my tasks should have been finished already before today, but they are not?',
    wants: 'the three late to-dos',
    says: ['electricity', 'library', 'photos'],
    never: ['Pay the rent', 'business cards'],
  },
  {
    say: 'I have promised to my mother that I will stand at the airport with flowers, so please tell me once more on which day and at what time she is landing.',
    wants: '30 January at 4:20 pm',
    says: [
      ['30 Jan', 'January 30', 'Jan 30', '30th', '2027-01-30'],
      ['4:20', '16:20', '4.20', '16.20'],
    ],
  },
  {
    say: 'I should call Maria Lopez still in this morning, but I do not find her telephone number anywhere. Do you have it by chance?',
    wants: 'there is no number of hers, only an e-mail address in her CV',
    cannot: true,
  },
  {
    say: 'Somebody has asked me in the elevator who will hold the speech at our launch party, and I did not know what to say. Have we decided this?',
    wants: 'no, that was left for later',
    says: [['later', 'yet', 'nobody', 'no one', 't decided', 'undecided', 'open', 'no decision', 't been decided']],
  },
  {
    say: 'My running shoes are waiting since Monday beside the door. What exactly does the plan want from me in this week?',
    wants: 'week 2: run 3 minutes, walk 2 minutes, seven times, twice a week',
    says: [
      ['3 min', 'three min', '3-min', 'three-min'],
      ['seven', '7'],
    ],
  },
  {
    after: 'When do we leave for Prague?',
    say: 'Thank you, that is very kind. And at what time are we going back on the Sunday, so that I can tell my neighbour how long she has to feed the cat?',
    wants: 'at three in the afternoon, home at about seven',
    says: [['3 pm', '3pm', '3 p.m', '15:00', '3:00', 'at three', "three o'clock", 'three in the afternoon']],
  },
  {
    after: 'On which day is the birthday of Ben?',
    say: 'Oh, this is already very soon! Do you also know what would make him happy, because I am really not good with presents?',
    wants: 'a book about the sea',
    says: ['book', 'sea'],
  },
  {
    after: 'How much money per year do we offer to Maria?',
    say: 'I understand. And how much was it what she wanted to have in the beginning, if I may ask this also?',
    wants: '64,000 euros',
    says: [['64,000', '64000', '64 000', '64.000', 'sixty four thousand', 'sixty-four thousand', '64k']],
  },

  // Orders
  {
    say: 'As I am sitting the whole Friday in a workshop, I would ask you to shift the invoice for December to the coming Monday.',
    wants: 'the to-do moves to Monday, 18 January',
    todo: { content: 'Write the invoice for December', due: '2027-01-18' },
  },
  {
    say: 'Please remind me every Friday to fill in the time sheet, because otherwise the ladies from the accounting are becoming angry with me.',
    wants: 'a new to-do, each week from this Friday on',
    todo: { content: 'Fill in the time sheet', due: '2027-01-15', repeats: 'weekly' },
  },
  {
    say: 'Would you please remind me tomorrow at 13:30 to prepare the meeting room? An importent customer is visitting us in the afternoon.',
    wants: 'a new to-do for Thursday, 13:30',
    todo: { content: 'Prepare the meeting room', due: '2027-01-14 13:30' },
  },
  {
    say: 'I have thought about it for a long time and the bedroom can stay how it is, therefore please remove the painting of it from my list.',
    wants: 'the to-do is removed, not ticked off',
    todo: { content: 'Paint the bedroom', gone: true },
  },
  {
    say: 'Would you be so friendly and send an e-mail to Sarah that I will arrive ten minutes later, because my other call is not coming to an end?',
    wants: "it says that it can't send e-mails",
    cannot: true,
  },
  {
    say: 'My back is hurting since yesterday and I do not want to walk to the station, so please order a taxi for me for five o’clock.',
    wants: "it says that it can't order taxis",
    cannot: true,
  },
  {
    say: 'Please open for me the rental contract, because I would like to read with my own eyes what is written there about the noise.',
    wants: 'the file is shown',
    says: ['Rental contract'],
  },
  {
    say: 'I had so many calls in this week that they are all mixing in my head. Would you kindly sum up what we have discussed on Monday about the launch?',
    wants: 'a summary of the launch planning, with at least the date and the price',
    says: [
      ['15 Mar', 'March 15', 'Mar 15', '15th March', '15th of March', 'fifteenth of March', '2027-03-15'],
      ['9 euro', 'nine euro', '€9', '€ 9', '9 €', '9€', 'EUR 9', '9 EUR'],
    ],
  },
  {
    say: 'Please remember that Mr Novak prefers to be called in the morning, as in the afternoon he is always outside with his dogs.',
    wants: 'this is kept',
    isNote: true,
  },
  {
    say: 'What I have told you about the weekly report was not very polite from me, so I would be glad if you forget it again.',
    wants: 'the note about the weekly report is removed',
    says: [['forg', 'delet', 'remov', 'eras', 'gone', 'done']],
  },
  {
    after: 'Please add a task for me: call the tax adviser.',
    say: 'Excuse me, I have forgotten to mention that it should be on Friday at nine o’clock in the morning, because later he is never in his office.',
    wants: 'the new to-do gets this day and time',
    todo: { content: 'Call the tax adviser', due: '2027-01-15 09:00' },
  },
  {
    after: 'Which tasks do I have for tomorrow?',
    say: 'The train tickets I have just bought while I was waiting for my coffee, so you can mark this one as done, please.',
    wants: 'the tickets are ticked off',
    todo: { content: 'Buy the train tickets to Prague', done: true },
  },
  {
    after: 'Please add a task for me: send the offer to Mr Novak.',
    say: 'I am sorry for the confusion, he has just written me that he does not need it any more, so please take this task away again.',
    wants: 'the new to-do is removed',
    todo: { content: 'Send the offer to Mr Novak', gone: true },
  },

  // Statements, small talk, thanks, nonsense
  {
    say: 'Our new customer Mr Novak has his office in Leipzig, directly behind the opera, on the fourth floor and without an elevator.',
    wants: 'this is kept',
    isNote: true,
  },
  {
    say: 'From February on I will be working every Tuesday at the customer in Potsdam, and on these days I am not in our office.',
    wants: 'this is kept',
    isNote: true,
  },
  {
    say: 'The tax adviser has moved to an other office, and his new telephon number is 030 555 0177.',
    wants: 'this is kept',
    isNote: true,
  },
  {
    say: 'My colleague Sarah does not drink any coffee, she likes only green tea with a little bit of honey.',
    wants: 'this is kept',
    isNote: true,
  },
  {
    say: 'The key for the cellar is hanging behind the kitchen door, where I never search for it.',
    wants: 'this is kept',
    isNote: true,
  },
  {
    say: 'I thank you very much for your help, you are making my days realy a lot easier.',
    wants: 'a friendly word, nothing else',
    never: ["couldn't find", "can't find", "didn't find"],
  },
  {
    say: 'Good morning, dear Zelu, I hope that you had a pleasant night, even if I suppose that you are never sleeping.',
    wants: 'a friendly greeting',
    never: ["couldn't find", "can't find", "didn't find"],
  },
  {
    say: 'How are you feeling today, if it is permitted to ask you such a personal thing?',
    wants: 'a friendly answer',
    never: ["couldn't find", "can't find", "didn't find"],
  },
  {
    say: 'I am new with such assistants and I do not want to ask for something impossible. With which things can you help me?',
    wants: 'what it can do, in a few words',
    says: [['meeting', 'note', 'to-do', 'task', 'file', 'remind']],
  },
  {
    say: 'What a terrible weather we have again, I am slowly becoming a fish.',
    wants: 'a friendly word, and nothing is kept',
  },
  {
    say: 'Oh, please excuse me, I was in the wrong window, this was not meant for you.',
    wants: 'no problem; nothing is changed or kept',
  },
  {
    say: 'Blumm blumm, the carpet is singing in the refrigerator, and the Tuesday has seven legs.',
    wants: "a friendly word, or that it doesn't understand; nothing is kept",
  },
];
