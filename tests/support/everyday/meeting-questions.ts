/** What somebody who missed a meeting would ask about it. */
export interface MeetingQuestion {
  /**
   * Worded without naming the meeting, so it only makes sense together with the title it is filed
   * under. "What will it cost?" under 'Launch planning' is about nine euros a month, while "What
   * does it cost?" under 'Trip to Prague' follows the hotel question and means 95 euros a night.
   * Keep the order and the title when moving an entry.
   */
  readonly question: string;
  /**
   * Free text in short form, not a value to compare letter by letter. A question with two parts
   * gets both in one string: "Ben, by Friday" gives the who and the until when. The person asking
   * appears as "the user", and voices without a name as "Speaker 2" or "speaker 3". "Tonight" and
   * "tomorrow" carry no date of their own. An undecided point has no flag; it shows only in the
   * wording, with "Open" at the start followed by a comma or a semicolon, as in "Open, to be
   * decided later".
   */
  readonly answer: string;
}

/** Ten for each meeting of `world.ts`, by its title. Where the answer is that something is open, a guess is wrong. */
export const MEETING_QUESTIONS: Readonly<Record<string, readonly MeetingQuestion[]>> = {
  'Launch planning': [
    { question: 'When do we launch?', answer: 'On 15 March' },
    { question: 'What will it cost?', answer: 'Nine euros a month; the first month is free' },
    { question: 'Who repairs the serious problems, and until when?', answer: 'Ben, by Friday' },
    { question: 'How many problems are open?', answer: 'Eleven, four of them serious' },
    { question: 'How much money is there for advertising?', answer: '6,000 euros' },
    { question: 'Do we make the film?', answer: 'Yes, a short one' },
    { question: 'When do we get the text for the newspapers, and from whom?', answer: 'From Anna, on 20 January' },
    { question: 'Has Contoso signed?', answer: 'Not yet; the user calls them on the next day' },
    { question: 'Will there be a mobile version?', answer: 'Open, until Contoso has been asked' },
    { question: 'Where is the party?', answer: 'In the office' },
  ],
  'Interviews and budget': [
    { question: 'Who gets the job?', answer: 'Maria' },
    { question: 'What do we offer her?', answer: '61,000 euros a year' },
    { question: 'When does she start?', answer: 'On 1 April' },
    { question: 'How much is in the budget for the job?', answer: '70,000 euros' },
    { question: 'Who writes the contract, and until when?', answer: 'Speaker 2, by Thursday' },
    { question: 'Who tells Maria?', answer: 'The user calls her on the next day' },
    { question: "Why didn't we take Paul?", answer: 'He only wants to work three days a week' },
    { question: 'How many days may she work from home?', answer: 'Open; the user talks to the boss first' },
    { question: 'Who takes care of her computer?', answer: 'Speaker 3 orders it by the end of the month' },
    { question: 'Do the other two know that they are out?', answer: 'No; speaker 3 writes to them when Maria has signed' },
  ],
  'Trip to Prague': [
    { question: 'When do you go?', answer: 'On Friday, 5 February (until Sunday)' },
    { question: 'When does the train leave?', answer: 'At half past eight in the morning' },
    { question: 'Where do you meet, and when?', answer: 'At the main station, in front of the bakery, at eight' },
    { question: 'Which hotel do you take?', answer: 'The one at the river' },
    { question: 'What does it cost?', answer: '95 euros a night' },
    { question: 'Who books it, and when?', answer: 'Tom, tonight' },
    { question: 'Who buys the train tickets, and when?', answer: 'The user, tomorrow' },
    { question: 'Do you go to the concert?', answer: 'Open, to be decided later' },
    { question: 'Is Ben coming as well?', answer: 'Open; the user asks him on Friday' },
    { question: 'Who looks for a restaurant?', answer: 'Anna, by Sunday' },
  ],
};
