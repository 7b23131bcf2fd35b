import { lookup } from 'node:dns';
import { BlockList, isIP, type LookupFunction } from 'node:net';
import type { Dispatcher } from 'undici';
import * as v from 'valibot';
import type { ResourceContent } from '../../bridge/contract/files.ts';
import { isThisComputer } from '../../common/addresses.ts';
import { failure } from '../../common/bridge-result.ts';
import { answerRequest } from '../bridge/answers.ts';
import type { RequestRegistry } from '../bridge/requests.ts';

/**
 * Pictures whose addresses anybody may have written into a text. Fetched here, they come without cookies and referrer. An address
 * can also be an order to a device near by, such as the user's router, so only servers on the internet are asked.
 */

const MOST_BYTES = 20 * 1024 * 1024;
const LONGEST_MS = 30_000;

/** Networks that end at home or at work. 198.18.0.0/15 isn't among them: some VPNs give every name an address there. */
const NEARBY = {
  ipv4: ['0.0.0.0/8', '10.0.0.0/8', '100.64.0.0/10', '127.0.0.0/8', '169.254.0.0/16', '172.16.0.0/12', '192.168.0.0/16', '224.0.0.0/3'],
  ipv6: ['::/127', 'fc00::/7', 'fe80::/10', 'ff00::/8'],
};

const nearby = new BlockList();
for (const family of ['ipv4', 'ipv6'] as const)
  for (const network of NEARBY[family]) {
    const [address = '', bits] = network.split('/');
    nearby.addSubnet(address, Number(bits), family);
  }

/** False for names. */
const isNearby = (address: string) => isIP(address) !== 0 && nearby.check(address, isIP(address) === 6 ? 'ipv6' : 'ipv4');

const refusal = () => new Error('The address leads to no server on the internet');

const lookUp: LookupFunction = (name, options, callback) =>
  lookup(name, { ...options, all: true }, (failure, found = []) => {
    const addresses = found.filter(({ address }) => !isNearby(address));
    callback(failure ?? (addresses.length > 0 ? null : refusal()), addresses);
  });

/** Sees each address that a request is sent on to. Those of names are looked up later, by a proxy if there is one. */
const guarded: Dispatcher.DispatcherComposeInterceptor = (dispatch) => (options, handler) => {
  const { hostname } = new URL(`${options.origin}`);
  if (isThisComputer(`http://${hostname.replace(/\.$/, '')}`) || isNearby(hostname.replace(/^\[|\]$/g, ''))) throw refusal();
  return dispatch(options, handler);
};

async function createFetch(): Promise<(url: string) => Promise<ResourceContent>> {
  const { EnvHttpProxyAgent, fetch } = await import('undici');
  const dispatcher = new EnvHttpProxyAgent({ proxyTunnel: false, connect: { lookup: lookUp, autoSelectFamily: true } }).compose(guarded);
  return async (url) => {
    const answer = await fetch(url, {
      dispatcher,
      signal: AbortSignal.timeout(LONGEST_MS),
      // Some servers give nothing to programs, and none is to learn which one this is.
      headers: { Accept: 'image/*', 'User-Agent': 'Mozilla/5.0' },
    });
    if (!answer.ok || !answer.body) throw new Error(`The server answered with status ${answer.status}`);
    const parts: Uint8Array[] = [];
    let size = 0;
    for await (const part of answer.body) {
      size += part.length;
      if (size > MOST_BYTES) throw new Error('The picture is too large');
      parts.push(part);
    }
    return { data: Buffer.concat(parts), contentType: answer.headers.get('content-type') ?? '' };
  };
}

export function registerWebPictureIpc(requests: RequestRegistry): void {
  let fetching: ReturnType<typeof createFetch> | undefined;
  const unavailable = failure('unavailable', 'The picture could not be fetched');
  answerRequest(requests, 'external.fetchPicture', v.string(), 'the address is missing', async (url) => {
    fetching ??= createFetch();
    const fetchPicture = await fetching;
    return fetchPicture(url).then(
      (value) => ({ ok: true as const, value }),
      () => unavailable,
    );
  });
}
