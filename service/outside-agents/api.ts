/*
 * Connects the pages of the app and the agents outside of it to one set of connections and
 * sign-ins. Calls from the app go through a common wrapper that finds the account, runs the method
 * and turns a refusal into a numbered outcome. Agents come in over HTTP instead: they sign in at
 * the routes that serveSignIns adds, then send their secret with each request to the tools. Both
 * sides share the same AgentConnections and AgentSignIns, so what the user ends in the app stops
 * working for the agent at its next request.
 */
import type { AddressInfo } from 'node:net';
import type { AnswerOf, Call, RequestOf } from '../../common/service.ts';
import { type AgentMethod, numberOf } from '../../common/services/outside-agents/outcomes.ts';
import { ExternalAgent, McpAgentScope } from '../../common/services/outside-agents/outside-agents.ts';
import { ProtocolAnswer } from '../answers.ts';
import type { ServiceContext } from '../context.ts';
import type { Caller } from '../gateway.ts';
import { say } from '../i18n/texts.ts';
import { Attempts } from './attempts.ts';
import { connectMessage, connectOptions } from './connect-options.ts';
import { AgentConnections, SCOPE } from './connections.ts';
import { AgentRefusal } from './refusal.ts';
import { serveSignIns, signInFirst, TOKEN_PATH, TOOLS_PATH } from './sign-in-api.ts';
import { AgentSignIns, SIGN_IN_SECONDS, type SignIn } from './sign-ins.ts';
import { MemoryTools } from './tools.ts';

/**
 * Made anew for each answer, so that the description is in the language of the one who asks.
 */
const scopes = () => [McpAgentScope.create({ scope: SCOPE, description: say('agent.scope') })];
const HANDOFF = /^[\w-]{1,128}$/;
/**
 * Takes a code as people type it: "abcdefgh", "ABCD-EFGH" and "abcd efgh" all pass, while a digit
 * or a ninth letter does not.
 */
const SHOWN_CODE = /^[a-z]{4}[\s-]*[a-z]{4}$/i;

type Agents = typeof ExternalAgent;
/** Does what a method asks for, and answers what it tells of that. */
type Run<M extends AgentMethod> = (account: number, request: RequestOf<Agents, M>) => Partial<AnswerOf<Agents, M>>;

/** How agents outside of Zelu reach the user's memory, and how the user lets them in and out. */
export function outsideAgents(context: ServiceContext): void {
  const { api, native, store, identity, control, accountOf } = context;
  const connections = new AgentConnections(store, identity.signer);
  const signIns = new AgentSignIns(store, identity.signer, connections);
  const attempts = new Attempts();
  // Read at each call, because the server has no port to tell before it listens.
  const serverOf = () => `http://127.0.0.1:${(api.http.address() as AddressInfo).port}`;
  const addresses = () => ({ tools: serverOf() + TOOLS_PATH, token: serverOf() + TOKEN_PATH });

  // Wraps a method for the gateway. The method only returns its own fields or throws AgentRefusal;
  // the wrapper adds the outcome that belongs to the method.
  const answering =
    <M extends AgentMethod>(method: M, run: Run<M>) =>
    (request: RequestOf<Agents, M>, { accessToken }: Caller): AnswerOf<Agents, M> => {
      const { answer } = ExternalAgent.methods[method] as Call<unknown, AnswerOf<Agents, M>>;
      const end = (fields: object) => answer.create(fields as Partial<AnswerOf<Agents, M>>);
      // Stands before the try, so a failure to find the account is never answered as an outcome of
      // the method.
      const account = accountOf(accessToken);
      try {
        // The outcome comes last, so no field that the method returns can replace it.
        return end({ ...run(account, request), error: numberOf(method, 'OK') });
      } catch (failure) {
        // Only refusals are meant for the user. Anything else goes on to the caller as a failure.
        if (!(failure instanceof AgentRefusal)) throw failure;
        const { outcome, message, retryAfterSeconds } = failure;
        return end({ error: numberOf(method, outcome), message, retryAfterSeconds });
      }
    };

  const byShownCode = (account: number, code: string): SignIn => {
    // Counted before the code is looked at, so a malformed code uses up an attempt as well as a
    // wrong one.
    attempts.take(account);
    if (!SHOWN_CODE.test(code.trim())) throw new AgentRefusal('INVALID_INPUT', 'A code has eight letters.');
    const signIn = signIns.waiting({ shown: code });
    if (!signIn) throw new AgentRefusal('INVALID_CODE', 'This code is wrong, or has run out.');
    return signIn;
  };
  const byHandoff = (handoff: string): SignIn => {
    // Checked for its form first, which gives a malformed handoff another outcome than one whose
    // sign-in is over.
    if (!HANDOFF.test(handoff)) throw new AgentRefusal('INVALID_INPUT', 'This names no sign-in.');
    const signIn = signIns.waiting({ handoff });
    if (!signIn) throw new AgentRefusal('NOT_FOUND', 'This sign-in has ended.');
    return signIn;
  };

  native.add(ExternalAgent, {
    listMcpKeys: answering('listMcpKeys', (account) => ({
      keys: connections
        .list(account)
        .filter(({ kind }) => kind === 'key')
        .map((key) => connections.toKey(key)),
    })),
    createMcpKey: answering('createMcpKey', (account, { name, lifetime }) => {
      // Three cases: a number of days, null for a key without an end, and undefined when neither
      // was chosen. Undefined makes createKey fall back to its default of 30 days, so it must not
      // be turned into null here.
      const days = lifetime?.$case === 'expiresInDays' ? lifetime.expiresInDays : lifetime?.untilRevoked ? null : undefined;
      const { connection, secret } = connections.createKey(account, name, days);
      // The one answer that carries the secret. Later lists show no more of it than the hint.
      return { key: connections.toKey(connection), apiKey: secret, mcpUrl: addresses().tools };
    }),
    revokeMcpKey: answering('revokeMcpKey', (account, { keyId }) => ({ key: connections.toKey(connections.end(account, keyId, 'key')) })),
    listMcpAccessHistory: answering('listMcpAccessHistory', (account) => ({ records: connections.history(account) })),
    listConnectOptions: answering('listConnectOptions', () => ({
      options: control.get('noConnectOptions') ? [] : connectOptions(addresses()),
    })),
    listConnections: answering('listConnections', (account) => ({
      connections: connections.list(account).map((each) => connections.toMessage(each)),
    })),
    endConnection: answering('endConnection', (account, { connectionId }) => ({
      connection: connections.toMessage(connections.end(account, connectionId)),
    })),
    disconnectAllConnections: answering('disconnectAllConnections', (account) => {
      // The sign-ins are forgotten in the same transaction, so either both they and the
      // connections are gone or neither.
      const ended = connections.endAll(account, () => signIns.forget(account));
      // Keys and signed-in agents are told apart in the answer: of five ended with two keys among
      // them, it reports three connections and two keys.
      const keysRevoked = ended.filter(({ kind }) => kind === 'key').length;
      return { connectionsEnded: ended.length - keysRevoked, keysRevoked };
    }),
    createConnectCode: answering('createConnectCode', (account, { agent }) => {
      // The agent is named by the id of its option, and the sign-in then carries the option's
      // name.
      const option = connectOptions(addresses()).find(({ id }) => id === agent);
      if (!option) throw new AgentRefusal('INVALID_INPUT', 'There is no such agent.');
      const { code, expiresAt } = signIns.invite(account, option.name);
      return { code, expiresAt, expiresIn: SIGN_IN_SECONDS, connectMessage: connectMessage(code, addresses()) };
    }),
    lookupAgentCode: answering('lookupAgentCode', (account, { code }) => {
      // The expiry is in seconds and the clock in milliseconds. With an expiry of 1600 and a clock
      // at 1000400, 600 seconds are left.
      const { name: agentName, expires_at } = byShownCode(account, code);
      return { agentName, scopes: scopes(), expiresIn: expires_at - Math.floor(Date.now() / 1000) };
    }),
    connectAgentCode: answering('connectAgentCode', (account, { code }) => {
      // Looks the code up again instead of relying on an earlier lookup, since it may have run out
      // meanwhile. Looking up and then connecting therefore takes two attempts.
      const signIn = byShownCode(account, code);
      signIns.decide(signIn, account, true);
      return { agentName: signIn.name, scopes: scopes() };
    }),
    getAgentSignIn: answering('getAgentSignIn', (_, { handoff }) => {
      // Only reads the sign-in, so the account does not matter yet; it does in decideAgentSignIn.
      const { name: agentName, redirect, expires_at: expiresAt } = byHandoff(handoff);
      // An agent without a browser of its own shows a link, which anybody could have sent.
      return { agentName, scopes: scopes(), fromLink: !redirect, destination: redirect ? new URL(redirect).host : '', expiresAt };
    }),
    decideAgentSignIn: answering('decideAgentSignIn', (account, { handoff, approve }) => ({
      openUrl: signIns.decide(byHandoff(handoff), account, approve),
    })),
  });

  serveSignIns(api, signIns, serverOf);
  const tools = new MemoryTools(context, connections);
  api
    .onProgram(`POST ${TOOLS_PATH}`, ({ headers, body }) => {
      // The secret is looked up at each request, so nothing has to be told to an agent whose
      // connection was ended. The scheme may be written in upper or lower case.
      const connection = connections.find(/^Bearer (.+)$/i.exec(headers.authorization ?? '')?.[1] ?? '');
      return connection ? tools.answer(connection, body) : signInFirst(serverOf());
    })
    // Clients ask whether they could be told things unasked.
    .onProgram(`GET ${TOOLS_PATH}`, () => new ProtocolAnswer(405, undefined, { Allow: 'POST' }))
    .onPrivate('POST /control/expire-agent-codes', () => signIns.expire());
}
