import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { isEqual } from '../../common/equal.ts';
import { createLogger } from '../../common/logger.ts';
import { ConnectorStatus, GetConnectorError, RefreshConnectorsError } from '../../common/native-enumerations.ts';
import { type Call, Status } from '../../common/service.ts';
import type { Implementation } from '../../common/service-host.ts';
import { GetAccessTokenError } from '../../common/services/auth.ts';
import { Connector, type ConnectorEntry, ConnectorsSnapshot, type RefreshConnectorsResponse } from '../../common/services/connector.ts';
import type { Session } from './session.ts';
import type { SignedInLine } from './signed-in-line.ts';

const logger = createLogger('native');

/** The outcomes of all methods that take a name are numbered alike. */
const { GET_CONNECTOR_ERROR_OK: OK, GET_CONNECTOR_ERROR_SIGNED_OUT: SIGNED_OUT } = GetConnectorError;
const { GET_CONNECTOR_ERROR_INVALID_INPUT: INVALID_INPUT, GET_CONNECTOR_ERROR_REJECTED: REJECTED } = GetConnectorError;
const { CONNECTOR_STATUS_DISCONNECTED } = ConnectorStatus;

const NO_CONTENT = new Uint8Array();
const { methods } = Connector;

export interface ConnectorCatalogOptions {
  readonly line: Pick<SignedInLine, 'call'>;
  readonly session: Pick<Session, 'id' | 'accessToken' | 'onChange'>;
  /** Calls the listener whenever an app may have been connected or disconnected, wherever that was. */
  readonly follow: (listener: () => void) => Disposer;
}

interface Answer {
  readonly error: number;
  readonly message: string;
}

/**
 * What the signed-in session knows of the apps that can be connected. It is told to all who follow it, and forgotten with
 * the session. The service does the work.
 */
export class ConnectorCatalog {
  readonly #options: ConnectorCatalogOptions;
  readonly #listeners = new Listeners<[ConnectorsSnapshot]>((failure) => logger.error('A listener failed:', failure));
  #session = '';
  #snapshot = ConnectorsSnapshot.create();
  /** The apps whose details were read. They stay, also when a list lacks them. */
  readonly #detailed = new Set<string>();
  #unfollow: Disposer | undefined;

  constructor(options: ConnectorCatalogOptions) {
    this.#options = options;
    options.session.onChange(() => this.#adoptSession());
  }

  readonly methods: Implementation<typeof Connector, void> = {
    refreshConnectors: () => this.#refresh(),
    listConnectorBundles: () => this.#ask(methods.listConnectorBundles, {}),
    getConnectorBundle: (request) => this.#askFor(request.name, methods.getConnectorBundle, request),
    fetchConnectorCard: (request) => this.#askFor(request.toolkit, methods.fetchConnectorCard, request),
    getConnector: async (request) => {
      const isCurrent = await this.#watchSession();
      const answer = await this.#askFor(request.name, methods.getConnector, request);
      const { connector } = answer;
      if (connector && isCurrent()) {
        this.#detailed.add(connector.name);
        this.#put(connector);
      }
      return answer;
    },
    startConnectorOAuth: async (request) => {
      const answer = await this.#askFor(request.name, methods.startConnectorOAuth, request);
      return answer.error === OK && !answer.url ? { ...answer, error: REJECTED } : answer;
    },
    startNativeAuthorization: async (request) => {
      const answer = await this.#askFor(request.name, methods.startNativeAuthorization, request);
      if (answer.error !== OK) return answer;
      if (answer.alreadyActive) await this.#refresh();
      return answer.alreadyActive || answer.verificationUrl ? answer : { ...answer, error: REJECTED };
    },
    connectConnector: async (request) => {
      const answer = await this.#askFor(request.name, methods.connectConnector, request);
      if (answer.error === OK) await this.#refresh();
      return answer;
    },
    disconnectConnector: async (request) => {
      const isCurrent = await this.#watchSession();
      const answer = await this.#askFor(request.name, methods.disconnectConnector, request);
      const entry = this.#snapshot.connectors.find(({ name }) => name === request.name);
      if (answer.error === OK && entry && isCurrent()) this.#put(disconnected(entry));
      return answer;
    },
    subscribeConnectors: (_, emit) => {
      emit(this.#snapshot);
      return this.#listeners.add(emit);
    },
  };

  /** What was asked of one session isn't filed under the next. */
  async #watchSession(): Promise<() => boolean> {
    const { session } = this.#options;
    await session.accessToken(); // Until then, the stored session may not be there.
    const { id } = session;
    return () => id !== '' && session.id === id;
  }

  #adoptSession(): void {
    const { id } = this.#options.session;
    if (id === this.#session) return;
    this.#session = id;
    this.#detailed.clear();
    this.#unfollow?.();
    this.#unfollow = undefined;
    this.#tell(ConnectorsSnapshot.create());
  }

  async #refresh(): Promise<RefreshConnectorsResponse> {
    const isCurrent = await this.#watchSession();
    const answer = await this.#ask(methods.refreshConnectors, {});
    if (answer.error !== RefreshConnectorsError.REFRESH_CONNECTORS_ERROR_OK || !isCurrent()) return answer;
    const listed = new Set(answer.connectors.map(({ name }) => name));
    const kept = this.#snapshot.connectors.filter(({ name }) => this.#detailed.has(name) && !listed.has(name));
    this.#tell({ connectors: [...answer.connectors, ...kept], fromServer: true });
    this.#follow();
    return answer;
  }

  /** From the first answer on, pages hear of each change. */
  #follow(): void {
    this.#unfollow ??= this.#options.follow(() => void this.#refresh());
  }

  #put(entry: ConnectorEntry): void {
    this.#follow();
    const { connectors, fromServer } = this.#snapshot;
    const known = connectors.find(({ name }) => name === entry.name);
    // Whoever waits for an app asks for it again and again.
    if (isEqual(known, entry)) return;
    const changed = known ? connectors.map((known) => (known.name === entry.name ? entry : known)) : [...connectors, entry];
    this.#tell({ connectors: changed, fromServer });
  }

  #tell(snapshot: ConnectorsSnapshot): void {
    this.#snapshot = snapshot;
    this.#listeners.emit(snapshot);
  }

  async #askFor<Q, A extends Answer>(name: string, method: Call<Q, A>, request: Q): Promise<A> {
    return name ? this.#ask(method, request) : method.answer.create({ error: INVALID_INPUT } as Partial<A>);
  }

  async #ask<Q, A extends Answer>(method: Call<Q, A>, request: Q): Promise<A> {
    const refuse = (answer: Partial<Answer>) => method.answer.create(answer as Partial<A>);
    const { error } = await this.#options.session.accessToken();
    if (error === GetAccessTokenError.GET_ACCESS_TOKEN_ERROR_SIGNED_OUT) return refuse({ error: SIGNED_OUT });
    const { status, payload } = await this.#options.line.call(Connector.serviceId, method.id, method.request.encode(request).finish());
    if (status === Status.OK) return method.answer.decode(payload ?? NO_CONTENT);
    return refuse({ error: unavailableOf(method), message: 'The service for connected apps is unavailable' });
  }
}

const disconnected = (entry: ConnectorEntry): ConnectorEntry => ({
  ...entry,
  status: CONNECTOR_STATUS_DISCONNECTED,
  accountEmail: '',
  messaging: entry.messaging && { ...entry.messaging, bindings: [] },
});

/** Without an input, none can be invalid, and the numbers after that are lower by one. */
const unavailableOf = ({ id }: { readonly id: number }) =>
  id === methods.refreshConnectors.id || id === methods.listConnectorBundles.id
    ? RefreshConnectorsError.REFRESH_CONNECTORS_ERROR_UNAVAILABLE
    : GetConnectorError.GET_CONNECTOR_ERROR_UNAVAILABLE;
