import * as v from 'valibot';
import { AGENTS } from '../../../common/memory-import.ts';
import type { ServiceContext } from '../../context.ts';
import { ApiFailure } from '../../http.ts';
import { text } from '../../input.ts';
import { type HeldStage, isBegun, MemoryImports } from './imports.ts';
import { COPY_PROMPT, COUNTING, FIRST_SENTENCE, instructionsFor, MAX_CHARS } from './texts.ts';

const batch_id = v.pipe(v.string(), v.uuid('"%s" is no batch'));
const entry = v.literal('memory', '"%s" is no place for an import');
const agent = v.picklist(AGENTS, '"%s" is no agent');

const OfBatch = v.object({ batch_id });
const Start = v.object({ batch_id, agent, entry });
const Manifest = v.object({ batch_id, items: v.array(v.object({ kind: text, count: v.number() })) });
const Submission = v.variant('method', [
  v.object({ method: v.literal('agent'), batch_id, entry, agent, content: text, complete: v.optional(v.boolean(), true) }),
  v.object({ method: v.literal('paste'), batch_id, entry, content: text }),
]);

const OUT_OF_ORDER = 40002;
const outOfOrder = () => new ApiFailure(OUT_OF_ORDER, 'this import takes no such step now', { status: 400 });

const withoutSpace = (value: string) => value.replace(/\s+/g, ' ');

/** Why a reply can't be taken. An agent may know nothing about the user, which is an answer. */
function rejectionOf(content: string, isPasted: boolean): object | undefined {
  const length = [...content.trim()].length;
  if (length === 0) return isPasted ? { reason: 'empty' } : undefined;
  if (length > MAX_CHARS) return { reason: 'too_long', max_chars: MAX_CHARS };
  return withoutSpace(content).includes(FIRST_SENTENCE) ? { reason: 'is_prompt' } : undefined;
}

/** How other AI tools hand over what they know about the user. */
export function memoryImport(context: ServiceContext): void {
  const { agent, api, store, broker, aboutYou } = context;
  const imports = new MemoryImports(store, broker, aboutYou);
  imports.resume();

  /** An import for which an agent has yet to hand anything over. */
  const requireBegun = (account: number, batch: string) => {
    const found = imports.find(account, batch);
    if (!found || !isBegun(found)) throw outOfOrder();
    return found;
  };

  agent
    .on('POST /agent/memory-import-config', () => ({ copy_prompt: COPY_PROMPT, max_paste_chars: MAX_CHARS }))
    .on('POST /agent/memory-import-agent-start', Start, ({ account, body: { batch_id, agent } }) => {
      // Agents may have to ask again.
      if (imports.find(account, batch_id)) requireBegun(account, batch_id);
      imports.put(account, batch_id, agent, { state: 'started' });
      return { batch_id, instructions: COUNTING };
    })
    .on('POST /agent/memory-import-agent-manifest', Manifest, ({ account, body: { batch_id, items } }) => {
      const { source } = requireBegun(account, batch_id);
      imports.put(account, batch_id, source, { state: 'reading' });
      return { batch_id, instructions: instructionsFor(items) };
    })
    .on('POST /agent/memory-import-submit', Submission, ({ account, body }) => {
      const { batch_id, content, method } = body;
      const known = imports.find(account, batch_id);
      const isAgent = method === 'agent';
      if (known ? known.state === 'cancelled' || known.state === 'started' : isAgent) throw outOfOrder();
      // Its answer may have got lost: the same import counts once.
      if (known && !isBegun(known)) return { status: 'accepted', batch_id, state: known.state };
      const rejection = rejectionOf(content, !isAgent);
      if (rejection) return { status: 'rejected', batch_id, ...rejection };
      imports.submit(account, batch_id, isAgent ? body.agent : 'paste', content, !isAgent || body.complete);
      return { status: 'accepted', batch_id, state: 'processing' };
    })
    .on('POST /agent/memory-import-status', OfBatch, ({ account, body: { batch_id } }) => {
      const found = imports.find(account, batch_id);
      // The user has yet to send the agent here.
      if (!found) return { batch_id, state: 'waiting' };
      const { state, written, failure } = found;
      return { batch_id, state, result: { written: JSON.parse(written) }, ...(failure && { failure }) };
    })
    .on('POST /agent/memory-import-cancel', OfBatch, ({ account, body: { batch_id } }) => ({
      batch_id,
      state: imports.cancel(account, batch_id),
    }));

  api
    .onPrivate('POST /control/hold-imports', ({ body }) => imports.hold(body.stage as HeldStage | undefined))
    .onPrivate('POST /control/expire-imports', () => imports.expire());
}
