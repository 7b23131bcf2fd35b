import * as v from 'valibot';
import { isOpenableReturnUrl } from '../../common/return-address.ts';
import { type Page, ProtocolAnswer } from '../answers.ts';
import type { ApiServer } from '../http.ts';
import { SCOPE } from './connections.ts';
import { codePage, endedPage, handoverPage, refusedPage } from './sign-in-page.ts';
import { type AgentSignIns, SIGN_IN_SECONDS } from './sign-ins.ts';

/** How agents sign in by themselves: the parts of OAuth 2.1 that clients of the Model Context Protocol use, and the device grant. */

export const TOOLS_PATH = '/mcp';
export const TOKEN_PATH = '/oauth/token';
const RESOURCE_PATH = '/.well-known/oauth-protected-resource';
const PATHS = { registration: '/oauth/register', authorization: '/oauth/authorize', device: '/oauth/device' };

export const DEVICE_GRANT = 'urn:ietf:params:oauth:grant-type:device_code';
const GRANTS = ['authorization_code', DEVICE_GRANT];
/** How often an agent asks whether it was let in. */
const POLL_SECONDS = 5;

const LONGEST_ADDRESS = 2000;
const MOST_REDIRECTS = 10;

const Registration = v.object({
  client_name: v.fallback(v.string(), ''),
  client_uri: v.fallback(v.nullable(v.pipe(v.string(), v.maxLength(LONGEST_ADDRESS), v.url())), null),
  redirect_uris: v.optional(
    v.pipe(
      v.array(
        v.pipe(
          v.string(),
          v.maxLength(LONGEST_ADDRESS),
          v.check((address) => isOpenableReturnUrl(address)),
        ),
      ),
      v.maxLength(MOST_REDIRECTS),
    ),
    [],
  ),
});

const refusal = (error: string, status = 400) => new ProtocolAnswer(status, { error });
const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

/** A program on this computer may get another port each time it waits for the browser. */
function withoutLocalPort(address: string): string {
  const url = new URL(address);
  if (url.protocol === 'http:' && /^(?:localhost|127\.0\.0\.1|\[::1\])$/.test(url.hostname)) url.port = '';
  return url.href;
}

const isAmong = (redirects: readonly string[], address: string): boolean =>
  URL.canParse(address) && redirects.some((known) => withoutLocalPort(known) === withoutLocalPort(address));

/** What tells a client that has no key how to get in. */
export const signInFirst = (server: string) =>
  new ProtocolAnswer(401, { error: 'invalid_token' }, { 'WWW-Authenticate': `Bearer resource_metadata="${server}${RESOURCE_PATH}"` });

export function serveSignIns(api: ApiServer, signIns: AgentSignIns, serverOf: () => string): void {
  const begin = (query: URLSearchParams): Page => {
    const text = (name: string) => query.get(name) ?? '';
    const client = signIns.client(text('client_id'));
    const redirect = text('redirect_uri') || client?.redirects[0] || '';
    const challenge = text('code_challenge');
    const isSound = text('response_type') === 'code' && text('code_challenge_method') === 'S256' && challenge !== '';
    if (!client || !isSound || !isAmong(client.redirects, redirect)) return refusedPage();
    return handoverPage(client.name, signIns.begin(client, { challenge, redirect, state: query.get('state') }));
  };

  api
    .onProgram(`GET ${RESOURCE_PATH}`, () => {
      const server = serverOf();
      return new ProtocolAnswer(200, { resource: server + TOOLS_PATH, authorization_servers: [server], scopes_supported: [SCOPE] });
    })
    .onProgram('GET /.well-known/oauth-authorization-server', () => {
      const server = serverOf();
      return new ProtocolAnswer(200, {
        issuer: server,
        registration_endpoint: server + PATHS.registration,
        authorization_endpoint: server + PATHS.authorization,
        token_endpoint: server + TOKEN_PATH,
        device_authorization_endpoint: server + PATHS.device,
        response_types_supported: ['code'],
        grant_types_supported: GRANTS,
        code_challenge_methods_supported: ['S256'],
        token_endpoint_auth_methods_supported: ['none'],
        scopes_supported: [SCOPE],
      });
    })
    .onProgram(`POST ${PATHS.registration}`, ({ body }) => {
      const { success, output } = v.safeParse(Registration, body);
      if (!success) return refusal('invalid_client_metadata');
      const { client_name, client_uri: uri, redirect_uris: redirects } = output;
      const { id, name } = signIns.register({ name: client_name, uri, redirects });
      const granted = { token_endpoint_auth_method: 'none', grant_types: GRANTS, response_types: ['code'] };
      return new ProtocolAnswer(201, { client_id: id, client_name: name, redirect_uris: redirects, ...granted });
    })
    .onProgram(`GET ${PATHS.authorization}`, ({ query }) => begin(query))
    .onProgram(`POST ${PATHS.device}`, ({ body }) => {
      const client = signIns.client(textOf(body.client_id));
      if (!client) return refusal('invalid_client', 401);
      const { code, shown, handoff } = signIns.beginWithCode(client);
      const page = serverOf() + PATHS.device;
      return new ProtocolAnswer(200, {
        device_code: code,
        user_code: shown,
        verification_uri: page,
        verification_uri_complete: `${page}?request=${handoff}`,
        expires_in: SIGN_IN_SECONDS,
        interval: POLL_SECONDS,
      });
    })
    .onProgram(`GET ${PATHS.device}`, ({ query }) => {
      const handoff = query.get('request');
      if (handoff === null) return codePage();
      const waiting = signIns.waiting({ handoff });
      return waiting ? handoverPage(waiting.name, handoff) : endedPage();
    })
    .onProgram(`POST ${TOKEN_PATH}`, ({ body }) => {
      if (!GRANTS.includes(textOf(body.grant_type))) return refusal('unsupported_grant_type');
      const code = textOf(body.code) || textOf(body.device_code);
      const collected = signIns.collect({ code, client: textOf(body.client_id), verifier: textOf(body.code_verifier) });
      if ('error' in collected) return refusal(collected.error);
      return new ProtocolAnswer(200, { access_token: collected.token, token_type: 'Bearer', scope: SCOPE });
    });
}
