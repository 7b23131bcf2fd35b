/*
 * Answers questions about what the assistant can do with a fixed introduction.
 */
import type { Order } from '../abilities.ts';
import { INTRODUCTION } from '../small-talk.ts';

/**
 * The lookahead leaves out questions on a certain matter, such as "What can you do about the
 * leak?"
 */
const ASKED =
  /\b(?:what|which|how)\b.*\b(?:(?:can|could|do) you (?:do|help|work)|are you able to|(?:can|could|should) i (?:ask|tell|use) you|are you (?:good )?for)\b(?!.* (?:about|with (?:the|my)|on)\b)/i;

/** "What can you help me with?" */
export const introduce: Order = {
  takes: ({ sentence }) => ASKED.test(sentence),
  carryOut: async (_, __, reply) => {
    await reply.write(INTRODUCTION);
    return true;
  },
};
