import type { ZeluClient } from '../../main/native/client.ts';
import { askAs, type TestService } from './service.ts';

/** Asks the agent server as a page does that shows the home page of the client's user. */
export const askHome = async <T>(service: TestService, client: ZeluClient, path: string, body: object): Promise<T> =>
  (await askAs<T>(service, client, `${service.agent}agent/${path}`, body)).data;

interface Result {
  readonly text: string;
  /** In seconds. */
  readonly time?: number;
  readonly todos?: readonly string[];
  /** The id of a stored file that the routine has written. */
  readonly file?: string;
}

/** Has a routine find something, as if its time had come. */
export const addResults = (service: Pick<TestService, 'control'>, id: string, results: readonly Result[], account = 1): Promise<void> =>
  service.control('routine-results', { account, id, results });
