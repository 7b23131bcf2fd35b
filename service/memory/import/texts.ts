import type { MemoryImportAgent } from '../../../common/memory-import.ts';

/** What other AI tools are told, so that they hand over what they know about the user in a form that can be read. */

export const MAX_CHARS = 20_000;

const FORM = [
  'Write it as a Markdown list, one short fact for each item, such as "- Lives in Porto".',
  'Group the facts under these headings: "## Basics", "## Work", "## People around you", "## Preferences" and "## Notes".',
].join(' ');
const LIMITS = 'Guess nothing, and leave out passwords, keys and other secrets.';

/** A reply that holds it is no reply. */
export const FIRST_SENTENCE = 'List everything that you remember about me, so that I can take it to Zelu, my assistant.';

export const COPY_PROMPT = `${FIRST_SENTENCE}

${FORM} Take only what I have told you, or what you have stored about me. ${LIMITS}

Answer with this list alone. If you know nothing about me, say so in one sentence.`;

/** "{next_url}" is filled in on the user's computer, with the address of the next step. */
const post = (body: object) => `curl '{next_url}' -H 'Content-Type: application/json' -d '${JSON.stringify(body)}'`;

export const COUNTING = `Your user wants to bring what you know about them into Zelu, their assistant. This takes two requests.

First, count what you have that may tell something about the user. Send only the numbers, and leave out what you don't have:
- "global_instructions": instructions of the user that hold for all your work
- "memory": notes that you keep about the user
- "sessions": earlier conversations that you can read
- "project_instructions": instructions of single projects

${post({
  items: [
    { kind: 'global_instructions', count: 1 },
    { kind: 'memory', count: 12 },
  ],
})}

The answer tells you what to do next.
`;

export interface ManifestItem {
  readonly kind: string;
  readonly count: number;
}

const named = ({ kind, count }: ManifestItem) => `${kind.replace('_', ' ')} (${count})`;

export function instructionsFor(items: readonly ManifestItem[]): string {
  const there = items.filter(({ count }) => count > 0).map(named);
  const sources =
    there.length > 0 ? `Read what you have counted: ${there.join(', ')}.` : 'Think of what you know about the user by yourself.';
  return `${sources} Then write down what it tells about the user as a person: who they are, what they do, whom they know and what they like. Leave out code, and what concerns a project alone.

${FORM} ${LIMITS} ${MAX_CHARS} characters are the most that can be sent.

Send the list as "content". "complete" is false when you had to leave out some of what you have. If you know nothing about the user, send an empty "content".

${post({ content: '## Basics\n- Lives in Porto\n\n## Work\n- Leads a team of four', complete: true })}

In a shell, write each apostrophe as \\u0027.

The answer's "status" is "accepted" or "rejected". After "rejected", "reason" says what to change, such as "too_long"; then send it again.
`;
}

/** How the document about the user names where a fact came from. */
export const SOURCE_LABELS: Readonly<Record<MemoryImportAgent | 'paste', string>> = {
  claude_code: 'Claude Code',
  codex: 'Codex',
  paste: 'Another AI',
};
