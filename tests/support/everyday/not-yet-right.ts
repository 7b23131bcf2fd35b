/** What is still answered otherwise than a colleague would. A sentence that leaves this list must not come back to it. */
export const NOT_YET_RIGHT: readonly string[] = [
  "I'm ordering lunch for Anna and Tom. What do I have to avoid?",
  'where do i have to be for that prague train, and when',
  'Good morning, I am just writing an e-mail to our investors and I want to be completely sure: at which date have we agreed that the product will be launched?',
  'The IT department wants to prepare the account for Maria in time, and therfore they are asking me since when she will be working by us. Can you help me whit that?',
  'I am considering to search for a bigger flat, so it would interest me how long before I must inform Mr Hansen when I want to move out.',
  'For Prague everybody needs the passport, and I am already a little nervous. Where have I put mine, and will it be still valid in February?',
  "Okay so, um, quick one while I'm parking, the launch, was that the first of March? No, wait, they moved it, right? When is it now?",
  "Nice, nice. And what's the lady called over there, and, uh, till when can I ring her?",
  "So the money for the ads, that's eight grand, no, hang on, there was something at the end. What have we really got?",
  "I've got my eye on a hotel in Hamburg for, like, a hundred and thirty a night. Does the company pay that or do I get in trouble?",
  "I wanna take Anna out for dinner, and she's off meat now. Any place I liked lately that would work?",
  'The veggie curry from the caterer, how much is that a head? And say I bring, I dunno, forty-five people, do they knock something off?',
  'Hey, quick one, sorry, the printer guy is on the phone, what day are we launching again?',
];
