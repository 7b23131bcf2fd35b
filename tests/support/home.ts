import { SECRET_HEADER } from '../../common/gateway.ts';
import type { ZeluClient } from '../../main/native/client.ts';
import type { TestService } from './service.ts';

/** Asks the agent server as a page does that shows the home page of the client's user. */
export async function askHome<T>({ agent, secret }: TestService, { auth }: ZeluClient, path: string, body: object): Promise<T> {
  const { accessToken } = await auth.getAccessToken({});
  const headers = { [SECRET_HEADER]: secret, Authorization: `Bearer ${accessToken}`, 'Content-Type': 'application/json' };
  const answer = await fetch(`${agent}agent/${path}`, { method: 'POST', headers, body: JSON.stringify(body) });
  return ((await answer.json()) as { data: T }).data;
}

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
