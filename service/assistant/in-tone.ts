import type { Reply } from '../chat/reply.ts';
import { sentencesOf } from '../language/language.ts';
import { begins } from '../language/phrases.ts';

/** Speaks as the user has asked for it in their tone. */

/** With these, Zelu's own sentences go on after a name. A name or a thing keeps its capital. */
const GOES_ON = begins(
  `all, ask, done, each, got, good, he, hello, here, it, no, noted, nothing, on, say, see, tell, thank, that, the, there, these, this, what, when,
  which, you, your`,
);
const OF_ZELU = begins('i');
const PROSE = /^[\p{L}\p{N}“[]/u;

/** Begins an answer with the name by which the user wants to be called. */
function addressed(name: string, text: string): string {
  const start = name.charAt(0).toUpperCase() + name.slice(1);
  if (!PROSE.test(text)) return `${start}:\n\n${text}`;
  const words = text.replace(/^[“[]/, '');
  if (OF_ZELU.test(words)) return `${start}, ${text}`;
  return GOES_ON.test(words) ? `${start}, ${text.charAt(0).toLowerCase()}${text.slice(1)}` : `${start}: ${text}`;
}

export function withName(name: string, reply: Reply): Reply {
  if (!name) return reply;
  let isFirst = true;
  return {
    signal: reply.signal,
    show: (tool) => reply.show(tool),
    add: (card) => reply.add(card),
    addBelow: (card) => reply.addBelow(card),
    write: (text, isInTone = false) => {
      const isStart = isFirst && text.trim() !== '';
      if (isStart) isFirst = false;
      return reply.write(isStart && !isInTone ? addressed(name, text) : text);
    },
  };
}

/** What a text of Zelu's own says first, which is what matters. */
export const inShort = (text: string): string => sentencesOf(text)[0] ?? text;
