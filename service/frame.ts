import { TOKEN_REFUSED } from '../common/gateway.ts';
import { createLogger } from '../common/logger.ts';
import { isUnauthorizedError } from '../common/server/errors.ts';
import { ServiceHost } from '../common/service-host.ts';
import { type Identity, openIdentity } from './accounts/identity.ts';
import { Broker } from './broker.ts';
import { Control } from './control.ts';
import { Banners } from './events/banners.ts';
import { type Caller, Gateway } from './gateway.ts';
import { ApiServer, type SignedIn } from './http.ts';
import { AccountLanguages } from './i18n/spoken-language.ts';
import { openStore, type Store } from './store.ts';

const logger = createLogger('service');
const onFailure = (failure: unknown) => logger.error('A request failed:', failure);

export interface ServiceOptions {
  /** Holds all that the service keeps. */
  readonly directory: string;
  /** Known to the launcher and to the programs that it starts. */
  readonly secret: string;
  /** That of the application's pages. */
  readonly origin: string;
}

/** What every feature stands on: the database, the accounts, and the servers that it adds its paths and methods to. */
export class ServiceFrame {
  readonly directory: string;
  readonly store: Store;
  readonly broker: Broker;
  readonly identity: Identity;
  /** In which each account is told what it hasn't asked for. */
  readonly languages: AccountLanguages;
  readonly banners: Banners;
  /** Test switches, and the letters that were sent. */
  readonly control = new Control();
  /** The API server: "/user", "/auth" and the like. */
  readonly api: ApiServer;
  /** The agent server: "/agent". */
  readonly agent: ApiServer;
  /** The native services. */
  readonly native: ServiceHost<Caller>;
  readonly gateway: Gateway;

  constructor({ directory, secret, origin }: ServiceOptions) {
    this.directory = directory;
    this.store = openStore(directory);
    this.broker = new Broker(this.store, onFailure);
    this.identity = openIdentity(this.store);
    this.languages = new AccountLanguages(this.store);
    this.banners = new Banners(this.broker, this.identity.accounts);
    const { refuse, loseAnswer, receiveNative, log } = this.control;
    const options = { secret, origin, authenticate: this.#authenticate, onFailure, onRequest: refuse, onDone: loseAnswer, onAnswered: log };
    this.api = new ApiServer(options);
    this.agent = new ApiServer(options);
    const ownStatus = (failure: unknown) => (isUnauthorizedError(failure) ? TOKEN_REFUSED : undefined);
    this.native = new ServiceHost<Caller>(onFailure, ownStatus, receiveNative);
    this.gateway = new Gateway(this.agent, this.native);
    this.control.serve(this.api);
    this.api.onPrivate('POST /control/line', ({ body }) => this.gateway.setCondition(body));
  }

  /** Whose access token it is. Refuses every token that isn't valid. */
  readonly accountOf = (accessToken: string): number => this.#authenticate(accessToken).account;

  /** Pages ask by HTTP and over the native line. Their language counts in both. */
  readonly #authenticate = (accessToken: string): SignedIn => {
    const who = this.identity.sessions.check(accessToken);
    this.languages.note(who.account);
    return who;
  };

  close(): void {
    this.gateway.close();
    this.store.close();
  }
}
