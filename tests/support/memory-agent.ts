import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { type OAuthClientProvider, UnauthorizedError } from '@modelcontextprotocol/sdk/client/auth.js';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StreamableHTTPClientTransport } from '@modelcontextprotocol/sdk/client/streamableHttp.js';
import type { OAuthClientInformationMixed, OAuthTokens } from '@modelcontextprotocol/sdk/shared/auth.js';

/** A passage as the memory answers it. */
export interface FoundMemory {
  readonly ref_id: string;
  readonly text: string;
}

/** An agent outside of Zelu, with the usual client of its protocol. */
export class MemoryAgent {
  readonly #client = new Client({ name: 'journey', version: '1' });

  async connect(address: string, key: string): Promise<this> {
    await this.#client.connect(transportTo(address, { requestInit: { headers: { Authorization: `Bearer ${key}` } } }));
    return this;
  }

  /** Connects with what the user has let it in for. */
  async connectSignedIn(address: string, authProvider: OAuthClientProvider): Promise<this> {
    await this.#client.connect(transportTo(address, { authProvider }));
    return this;
  }

  async tools(): Promise<string[]> {
    return (await this.#client.listTools()).tools.map(({ name }) => name);
  }

  async search(query: string): Promise<FoundMemory[]> {
    const text = await this.#call('zelu_search_memory', { query });
    return text.startsWith('[') ? JSON.parse(text) : [];
  }

  read(ref_id: string): Promise<string> {
    return this.#call('zelu_get_memory', { ref_id });
  }

  async #call(name: string, given: Record<string, string>): Promise<string> {
    const { content } = await this.#client.callTool({ name, arguments: given });
    return (content as { text: string }[])[0]?.text ?? '';
  }
}

type TransportOptions = ConstructorParameters<typeof StreamableHTTPClientTransport>[1];
// The package's own types don't agree with each other where every optional field is exact.
const transportTo = (address: string, options: TransportOptions) =>
  new StreamableHTTPClientTransport(new URL(address), options) as unknown as Parameters<Client['connect']>[0];

/** What an agent keeps of its sign-in, and the port at which it waits for the browser. */
export class AgentSignIn implements OAuthClientProvider {
  readonly #waiting: Server;
  readonly #answers: URLSearchParams[] = [];
  readonly #state = randomUUID();
  #client: OAuthClientInformationMixed | undefined;
  #tokens: OAuthTokens | undefined;
  #verifier = '';
  /** The page that the user's browser is to open. */
  page = '';

  private constructor() {
    this.#waiting = createServer((request, response) => {
      this.#answers.push(new URL(request.url ?? '/', 'http://agent').searchParams);
      response.end('You can close this page.');
    });
  }

  static async prepare(): Promise<AgentSignIn> {
    const signIn = new AgentSignIn();
    await once(signIn.#waiting.listen(0, '127.0.0.1'), 'listening');
    return signIn;
  }

  /** Tries to connect without a key, which the server refuses. */
  async begin(address: string): Promise<void> {
    const failure = await new MemoryAgent().connectSignedIn(address, this).catch((error: unknown) => error);
    if (!(failure instanceof UnauthorizedError)) throw failure;
  }

  /** What the browser has brought back, if it has. */
  get answer(): Readonly<Record<string, string>> | undefined {
    const answer = this.#answers[0];
    return answer && Object.fromEntries(answer);
  }

  async finish(address: string): Promise<void> {
    const { code = '', state } = this.answer ?? {};
    if (state !== this.#state) throw new Error('This answers another sign-in');
    await new StreamableHTTPClientTransport(new URL(address), { authProvider: this }).finishAuth(code);
  }

  close(): void {
    this.#waiting.close();
  }

  get redirectUrl(): string {
    return `http://127.0.0.1:${(this.#waiting.address() as AddressInfo).port}/callback`;
  }

  get clientMetadata() {
    return { client_name: 'Journey agent', redirect_uris: [this.redirectUrl] };
  }

  state(): string {
    return this.#state;
  }

  clientInformation(): OAuthClientInformationMixed | undefined {
    return this.#client;
  }

  saveClientInformation(client: OAuthClientInformationMixed): void {
    this.#client = client;
  }

  tokens(): OAuthTokens | undefined {
    return this.#tokens;
  }

  saveTokens(tokens: OAuthTokens): void {
    this.#tokens = tokens;
  }

  redirectToAuthorization({ href }: URL): void {
    this.page = href;
  }

  codeVerifier(): string {
    return this.#verifier;
  }

  saveCodeVerifier(verifier: string): void {
    this.#verifier = verifier;
  }
}
