import { wordsOf } from '../language/language.ts';

/** What people say in every conversation, besides the words that no search goes by. */
const EVERYDAY = new Set(
  `able ago ahead almost alone along already alright although always another anyway anyways around away back bad basically become began begin behind believe best
  better big bit both bring brought call called came cannot care case certain certainly chance change check clear close come comes coming completely course
  couple day days deal decide definitely different difficult done down during each early easy eight either else end enough especially even ever every everybody
  everyone everything exactly example fact fair far feel few fifty fine first five forget forward found four front full fun funny gave getting given gives
  goes gone gonna good gotta great group guess guy guys half hand happen happened happens hard hear heard help high hold hope hour hours huge hundred idea
  important instead interesting issue job keep kept kind knew knows last late later least leave left less listen little long longer looked looking looks lot lots love
  made main make makes making matter maybe mean means meet meeting mention mind minute minutes moment month months morning move nearly never new next nice night nine
  nobody none normal nothing now number obviously okay old once only open order other others otherwise own part particular pay people perfect perhaps person
  piece place plan play point possible possibly pretty probably problem put question questions quick quickly quite rather read ready real really reason remember right
  room run same saw second see seem seems seen send sense sent seven several short show side simple simply since six small somehow sometimes somewhere soon sorry
  sort sound speak start started still stop story stuff such suppose sure take taken takes taking talk talked talking ten term thank thirty thought thousand
  three through together tomorrow tonight took top total totally toward towards tried true try trying turn twelve twenty two understand until use used using usually wait
  walk wanna want wanted wants watch way ways week weeks well went whatever whether while whole within without wonder word words work worked working works world worry
  worth wow wrong yeah year years yep yes yet aber also andere anderen auf beim besser dann denn deshalb doch eben eigentlich einfach einmal erst etwas
  finde ganz gemacht genau gerade gern gibt glaube gleich gut halt hier immer irgendwie jahr jetzt jeder klar leute machen macht mehr mensch mittag nochmal okay
  richtig sagen schon sehr seit selbst sonst tag tage vielleicht viel viele weil weiter wenig wichtig wieder wirklich wissen woche wochen zeit ziemlich zwei drei`.split(
    /\s+/,
  ),
);

/** Those by which one can tell what a sentence is about. */
export const rareWordsOf = (text: string): string[] => wordsOf(text).filter((word) => !EVERYDAY.has(word.toLowerCase()));
