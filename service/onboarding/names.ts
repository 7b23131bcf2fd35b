/** What people say around their name, in English and German. */
const BEFORE =
  /^(?:(?:hi|hello|hey|hallo|good (?:morning|afternoon|evening)|guten (?:morgen|tag|abend))(?: there| zelu)?[\s,.!]+)?(?:(?:and )?(?:i['’]?m|i am|my name['’]?s|my name is|it['’]?s|call me|you can call me|just call me|please call me|ich bin|ich hei(?:ß|ss)e|mein name ist|nenn mich)\s+)?/iu;
const AFTER = /(?:[\s,]+(?:here|please|bitte|hier|thanks|thank you|danke))*[\s,.!]*$/iu;
const GREETING = /^(?:hi|hello|hey|hallo)$/iu;

/** How somebody wants to be called who answers "What should I call you?". What isn't understood is taken as it stands. */
export function nameIn(reply: string): string {
  const whole = reply.replace(/\s+/g, ' ').trim();
  const name = whole.replace(BEFORE, '').replace(AFTER, '');
  return name && !GREETING.test(name) ? name : whole;
}
