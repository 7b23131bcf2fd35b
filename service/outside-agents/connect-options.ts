/*
 * Builds the instructions by which a user connects an agent, with the current addresses and in the
 * language spoken during the call. Each option offers the same three routes: a message to send to
 * the agent, an address to add by hand, and a key. The route by message has a short text to copy
 * that leaves the sign-in to the agent, whereas connectMessage makes a longer one around a code
 * that was created for it. Nothing is stored here, and no key or code is created.
 */
import { MCP_SERVER_NAME } from '../../common/outside-agents.ts';
import { McpConnectMethod, McpConnectOption, McpConnectRoute } from '../../common/services/outside-agents/outside-agents.ts';
import { say } from '../i18n/texts.ts';
import { DEVICE_GRANT } from './sign-in-api.ts';

/** The agents that users are offered to connect, and how. Steps that nobody has tried with the agent say so. */

const KEY_HEADER = 'Authorization: Bearer YOUR-KEY';

/** The addresses at which agents reach the memory. */
export interface Addresses {
  /**
   * Takes the requests to the memory, and is what a user enters as the address of the MCP server.
   */
  readonly tools: string;
  /**
   * Exchanges a code for an access token. Only connectMessage tells it to an agent.
   */
  readonly token: string;
}

/**
 * Short names for the three routes, in the order in which the options list them.
 */
const { MCP_CONNECT_METHOD_MESSAGE: MESSAGE, MCP_CONNECT_METHOD_CONNECTOR: CONNECTOR, MCP_CONNECT_METHOD_KEY: KEY } = McpConnectMethod;

const route = (fields: Partial<McpConnectRoute>) => McpConnectRoute.create(fields);

/**
 * The same for each agent but for the evidence. This is the one route that sets connectCode, and
 * its text holds only the address, never a code.
 */
const byMessage = (evidence: string, { tools }: Addresses) =>
  route({
    method: MESSAGE,
    evidence,
    steps: [say('agent.step.copyMessage'), say('agent.step.sendMessage')],
    copyText: `Connect to my memory in Zelu: add the MCP server ${tools} (streamable HTTP) to your settings under the name "${MCP_SERVER_NAME}", and sign in there.`,
    connectCode: true,
  });

/**
 * The ids are more than labels: createConnectCode finds an option by the id that the page sends
 * back, so changing one here breaks pages that still send the old one.
 */
export function connectOptions(addresses: Addresses): McpConnectOption[] {
  const { tools } = addresses;
  // A key always has to be created first; only the step that enters it differs between agents.
  const keySteps = (last: string) => [say('agent.step.createKey'), last];
  const copyAddress = say('agent.step.copyAddress');
  // Used as it stands for signing in, and with a header added for a key, so both routes register
  // the server under the same name.
  const addCommand = `claude mcp add --transport http ${MCP_SERVER_NAME} ${tools}`;
  // Shown to the user as text and never parsed here, so it has to be valid JSON as written.
  // YOUR-KEY stays in it for the user to replace, as the secret isn't known at this point.
  const cursorEntry = `{ "mcpServers": { "${MCP_SERVER_NAME}": { "url": "${tools}", "headers": { "Authorization": "Bearer YOUR-KEY" } } } }`;
  return [
    McpConnectOption.create({
      id: 'claude',
      name: 'Claude',
      description: say('agent.claudeDescription'),
      routes: [
        byMessage('untested', addresses),
        route({
          method: CONNECTOR,
          evidence: 'untested',
          steps: [copyAddress, say('agent.step.run', { command: addCommand }), say('agent.step.signInClaude', { server: MCP_SERVER_NAME })],
          copyText: tools,
        }),
        route({
          method: KEY,
          evidence: 'untested',
          steps: keySteps(say('agent.step.run', { command: `${addCommand} --header "${KEY_HEADER}"` })),
        }),
      ],
    }),
    McpConnectOption.create({
      // Pages know its picture by this name.
      id: 'local',
      name: 'Cursor',
      routes: [
        byMessage('untested', addresses),
        route({
          method: CONNECTOR,
          evidence: 'untested',
          steps: [copyAddress, say('agent.step.addCursor'), say('agent.step.signIn')],
          copyText: tools,
        }),
        route({ method: KEY, evidence: 'untested', steps: keySteps(say('agent.step.writeCursor', { entry: cursorEntry })) }),
      ],
    }),
    McpConnectOption.create({
      id: 'other',
      name: say('agent.any'),
      description: say('agent.anyDescription'),
      routes: [
        byMessage('tested', addresses),
        route({
          method: CONNECTOR,
          evidence: 'tested',
          steps: [copyAddress, say('agent.step.addAddress'), say('agent.step.signInWhenAsked')],
          copyText: tools,
        }),
        route({
          method: KEY,
          evidence: 'tested',
          steps: keySteps(say('agent.step.addWithKey', { address: tools, header: KEY_HEADER })),
        }),
      ],
    }),
  ];
}

/** What an agent is told that has a command line, also one that knows nothing of MCP servers. */
export const connectMessage = (
  code: string,
  { tools, token }: Addresses,
): string => `Connect to my memory in Zelu, which runs on this computer. It holds my meetings, notes, files and to-dos, and you can only read it.

1. Run this once, within ten minutes. It answers with an access token:
curl -s ${token} -d grant_type=${DEVICE_GRANT} -d device_code=${code}

2. Add the MCP server ${tools} (streamable HTTP) to your settings under the name "${MCP_SERVER_NAME}", with the header "Authorization: Bearer ACCESS_TOKEN".

3. Until it is loaded, or if you can't add servers, search with:
curl -s ${tools} -H "Authorization: Bearer ACCESS_TOKEN" -H "Content-Type: application/json" -d '{"jsonrpc":"2.0","id":1,"method":"tools/call","params":{"name":"zelu_search_memory","arguments":{"query":"WORDS"}}}'
Read one of the results as a whole with the tool "zelu_get_memory" and its "ref_id".

Keep the token to yourself: never show it, and write it nowhere but into your settings.`;
