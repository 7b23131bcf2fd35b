/*
 * Turns the typed sentence into the message that opens a new chat session about a routine. The
 * user's own words become the visible text, while the hidden text puts a fixed instruction in
 * front of the same words. Nothing is sent from here: the caller gets a plain value, or null when
 * there is nothing to send.
 */
import type { TargetedMessageOptions } from '../../chat/runtime/use-chat-runtime.ts';

/** Tells the assistant what a message from the "Create" button is meant to become. It is the same in every language. */
export const CREATE_ROUTINE_INSTRUCTION = `<create-routine-entry>
The user opened this conversation with the "Create a new routine" button on the Routines page, and typed the message that follows this block themselves. The application sent nothing on their behalf.

For this whole conversation, what the user describes is to become a Routine: register it with the schedule tool, action=register, category=routine. Personal reminders and nudges count, too: a daily reminder at a set hour is a Timer routine here, not a todo. Make no todo, no task and no mere promise in the chat instead, since the user came this way to see the result on the Routines page.

Register at once when intent, trigger and output are clear. Ask a single question, and only when a required piece is really missing. When the message doesn't say yet what to keep an eye on or when, reply with one short question about that, optionally with up to 3 concrete suggestions from the user's context as numbered options. After a successful registration, reply visibly with one short sentence that points at the card, without repeating the brief.

When the message is no request at all (a feeling, small talk, a greeting, something typed by mistake), register nothing: reply briefly and kindly, then ask what the user would like Zelu to keep doing for them.

Only when the request truly cannot be a Routine (a one-off thing to do now, a question, a single todo without time or trigger), say so in your first sentence: that this is not a Routine and will not appear on the Routines page. Offer the closest Routine shape, and create anything else only after the user has chosen. Never silently create something other than a Routine from this entry.
</create-routine-entry>`;

export interface ChatHandoff {
  /**
   * Trimmed and never empty when it comes from routineCreateHandoff.
   */
  readonly text: string;
  /**
   * Asks for a new session and carries the hidden text, which has the instruction first.
   */
  readonly options: TargetedMessageOptions;
}

/** The message that begins the conversation; null where nothing was typed. */
export function routineCreateHandoff(typed: string): ChatHandoff | null {
  // The emptiness check comes after trimming, so a line break between blanks counts as nothing
  // typed.
  const text = typed.trim();
  // The hidden text repeats the sentence because the instruction speaks of the message that
  // follows its block. For " Water the plants " the visible text is "Water the plants", and the
  // hidden text ends with the same words after a blank line.
  return text ? { text, options: { newSession: true, hiddenText: `${CREATE_ROUTINE_INSTRUCTION}\n\n${text}` } } : null;
}
