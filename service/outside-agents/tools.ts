import { createLogger } from '../../common/logger.ts';
import { ProtocolAnswer } from '../answers.ts';
import type { Sources } from '../assistant/searches/searches.ts';
import type { AgentConnections, Connection } from './connections.ts';
import { readMemory, searchMemory } from './memory.ts';

/**
 * The Model Context Protocol, as far as two tools that only read need it: each request is a message that is answered at
 * once, and nothing is remembered between two of them.
 */

const logger = createLogger('service');

/** Those whose messages look alike here, the newest first. */
const VERSIONS = ['2025-11-25', '2025-06-18', '2025-03-26'];

const tool = (name: string, description: string, argument: string, meaning: string) => ({
  name,
  description,
  inputSchema: { type: 'object', properties: { [argument]: { type: 'string', description: meaning } }, required: [argument] },
  annotations: { readOnlyHint: true, openWorldHint: false },
});

const SEARCH = 'zelu_search_memory';
const GET = 'zelu_get_memory';
const TOOLS = [
  tool(
    SEARCH,
    "Searches what the user's assistant Zelu remembers: meetings and their recaps, notes, captures, files and to-dos. Answers passages with their ids.",
    'query',
    'The words to look for. Names and topics find more than whole questions.',
  ),
  tool(GET, 'Reads one memory as a whole, such as a recap or what was said in a meeting.', 'ref_id', `An id that ${SEARCH} has answered.`),
];

type Params = Readonly<Record<string, unknown>>;

class RpcFailure extends Error {
  readonly code: number;

  constructor(code: number, message: string) {
    super(message);
    this.code = code;
  }
}
const INVALID_REQUEST = -32600;
const NO_SUCH_METHOD = -32601;
const INVALID_PARAMS = -32602;

const told = (text: string, isError = false) => ({ content: [{ type: 'text', text }], isError });

export class MemoryTools {
  readonly #sources: Sources;
  readonly #connections: AgentConnections;

  constructor(sources: Sources, connections: AgentConnections) {
    this.#sources = sources;
    this.#connections = connections;
  }

  async answer(connection: Connection, { id, method, params }: Params): Promise<ProtocolAnswer> {
    if (typeof method !== 'string') return rpc(400, null, { error: { code: INVALID_REQUEST, message: 'This is no request' } });
    // A notice, which nobody waits for.
    if (id === undefined) return new ProtocolAnswer(202);
    try {
      return rpc(200, id, { result: await this.#run(connection, method, (params ?? {}) as Params) });
    } catch (failure) {
      if (!(failure instanceof RpcFailure)) throw failure;
      return rpc(200, id, { error: { code: failure.code, message: failure.message } });
    }
  }

  async #run(connection: Connection, method: string, params: Params): Promise<object> {
    switch (method) {
      case 'initialize':
        return {
          protocolVersion: VERSIONS.find((version) => version === params.protocolVersion) ?? VERSIONS[0],
          capabilities: { tools: {} },
          serverInfo: { name: 'Zelu', version: BUILD_COMMIT },
        };
      case 'ping':
        return {};
      case 'tools/list':
        return { tools: TOOLS };
      case 'tools/call':
        return this.#call(connection, params);
      default:
        throw new RpcFailure(NO_SUCH_METHOD, 'There is no such method');
    }
  }

  async #call(connection: Connection, { name, arguments: given }: Params): Promise<object> {
    const { query, ref_id: id } = (given ?? {}) as Params;
    const run = name === SEARCH ? () => this.#search(connection, query) : name === GET ? () => this.#get(connection, id) : undefined;
    if (!run) throw new RpcFailure(INVALID_PARAMS, 'There is no such tool');
    try {
      return await run();
    } catch (failure) {
      if (failure instanceof RpcFailure) throw failure;
      logger.error('An outside agent could not read the memory:', failure);
      return told('Zelu can’t read its memory now. Try again in a moment.', true);
    }
  }

  async #search(connection: Connection, query: unknown): Promise<object> {
    if (typeof query !== 'string') throw new RpcFailure(INVALID_PARAMS, '"query" is no text');
    const found = await searchMemory(this.#sources, connection.account, query);
    const refs = [...new Set(found.map(({ ref_id }) => ref_id))];
    this.#connections.note(connection, { operation: 'search', refs, result: 'ok', itemCount: found.length });
    return told(found.length === 0 ? 'Nothing found.' : JSON.stringify(found, null, 1));
  }

  async #get(connection: Connection, id: unknown): Promise<object> {
    if (typeof id !== 'string') throw new RpcFailure(INVALID_PARAMS, '"ref_id" is no text');
    const text = await readMemory(this.#sources, connection.account, id);
    // What names nothing is the agent's own text, which isn't kept.
    const isFound = text !== undefined;
    const outcome = isFound
      ? ({ refs: [id], result: 'ok', itemCount: 1 } as const)
      : ({ refs: [], result: 'not_found', itemCount: 0 } as const);
    this.#connections.note(connection, { operation: 'get', ...outcome });
    return isFound ? told(text) : told('There is no such memory, or it holds no text.', true);
  }
}

const rpc = (status: number, id: unknown, outcome: object) => new ProtocolAnswer(status, { jsonrpc: '2.0', id, ...outcome });
