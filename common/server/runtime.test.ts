/*
 * Checks how the page-wide SDK object picks a server for each call, and what it keeps when its
 * configuration changes. A fake fetch writes down each URL and answers with an empty success, so
 * the host shows which server was chosen. Settings and clients live in the module and outlast a
 * single test, which is why both addresses and the token provider are set anew before each one.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { getZeluQueryOperationKey } from './operations.ts';
import { rawRequestTarget } from './routing.ts';
import { configureZeluServerSdk, setZeluAgentSdkBaseUrl, zeluServerSdk } from './runtime.ts';

let requests: string[];
beforeEach(() => {
  requests = [];
  configureZeluServerSdk({
    baseUrl: 'http://agent.test/',
    apiBaseUrl: 'http://api.test/',
    tokenProvider: null,
    // A cached client keeps the fetch it was made with, even one from an earlier test. That one
    // still fills the current list, because `requests` is looked up at each call.
    fetch: async (url) => {
      requests.push(url);
      return Response.json({ code: 0, message: '', data: {} });
    },
  });
});

it.each([
  ['/agent', 'agent'],
  ['agent/task-list', 'agent'],
  ['/agent-s/events', 'agent'],
  ['https://zelu.example/agent/chat-list', 'agent'],
  ['/agents', 'api'],
  ['/agent-sx', 'api'],
  ['/user/info', 'api'],
  [7, 'api'],
])('sends the raw path %s to the server "%s"', (path, target) => expect(rawRequestTarget(path)).toBe(target));

it('sends each area to its server, also when its methods are taken off', async () => {
  const { info } = zeluServerSdk.user;
  const { listTodos } = zeluServerSdk.tasks;
  const { agentTranscribe, recognize } = zeluServerSdk.asr;
  const { post } = zeluServerSdk.http;
  await Promise.all([info(), listTodos(), agentTranscribe({ file: new Blob() }), recognize({}), post('/agent/x'), post('/share/x')]);
  expect(requests.sort()).toEqual([
    'http://agent.test/agent/asr-transcribe',
    'http://agent.test/agent/todo-list',
    'http://agent.test/agent/x',
    'http://api.test/asr/recognize',
    'http://api.test/share/x',
    'http://api.test/user/info',
  ]);
  expect(() => (zeluServerSdk as unknown as { preview: unknown }).preview).toThrow('"preview" is retired');
});

it('keeps methods and their keys until the address of their own server changes', () => {
  const { info } = zeluServerSdk.user;
  const { listTodos } = zeluServerSdk.tasks;
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // A blank or unchanged address leaves the cached client alone; a new one drops the agent client
  // only, so `info` of the API client stays the same function.
  setZeluAgentSdkBaseUrl('  ');
  expect(warn).toHaveBeenCalledWith('[zelu:server] ignoring empty agent base URL; keeping', 'http://agent.test/');
  setZeluAgentSdkBaseUrl('http://agent.test/');
  expect(zeluServerSdk.tasks.listTodos).toBe(listTodos);
  setZeluAgentSdkBaseUrl('http://other.test/');
  expect(zeluServerSdk.tasks.listTodos).not.toBe(listTodos);
  expect(getZeluQueryOperationKey(zeluServerSdk.tasks.listTodos)).toBe('server.tasks.listTodos');
  expect(zeluServerSdk.user.info).toBe(info);
});

it('asks the newest token provider at each request', async () => {
  // Taken before the provider changes, yet it reaches the new one, since the client asks the
  // settings at each request.
  const { info } = zeluServerSdk.user;
  const getAccessToken = vi.fn(() => 'token');
  configureZeluServerSdk({ tokenProvider: { getAccessToken } });
  await info();
  expect(getAccessToken).toHaveBeenCalledOnce();
});
