import { MCP_SERVER_NAME } from '../../common/outside-agents.ts';
import { McpConnectMethod, McpConnectOption, McpConnectRoute } from '../../common/services/outside-agents/outside-agents.ts';
import { DEVICE_GRANT } from './sign-in-api.ts';

/** The agents that users are offered to connect, and how. Steps that nobody has tried with the agent say so. */

/** The addresses at which agents reach the memory. */
export interface Addresses {
  readonly tools: string;
  readonly token: string;
}

const { MCP_CONNECT_METHOD_MESSAGE: MESSAGE, MCP_CONNECT_METHOD_CONNECTOR: CONNECTOR, MCP_CONNECT_METHOD_KEY: KEY } = McpConnectMethod;

const route = (fields: Partial<McpConnectRoute>) => McpConnectRoute.create(fields);

const byMessage = (evidence: string, { tools }: Addresses) =>
  route({
    method: MESSAGE,
    evidence,
    steps: ['Copy the message.', 'Send it to your agent within ten minutes. The agent must be able to run commands on this computer.'],
    copyText: `Connect to my memory in Zelu: add the MCP server ${tools} (streamable HTTP) to your settings under the name "${MCP_SERVER_NAME}", and sign in there.`,
    connectCode: true,
  });

export function connectOptions(addresses: Addresses): McpConnectOption[] {
  const { tools } = addresses;
  const keySteps = (last: string) => ['Create an access key and copy it.', last];
  const cursorEntry = `{ "mcpServers": { "${MCP_SERVER_NAME}": { "url": "${tools}", "headers": { "Authorization": "Bearer YOUR-KEY" } } } }`;
  return [
    McpConnectOption.create({
      id: 'claude',
      name: 'Claude',
      description: 'Claude Code on this computer',
      routes: [
        byMessage('untested', addresses),
        route({
          method: CONNECTOR,
          evidence: 'untested',
          steps: [
            'Copy the address.',
            `In a terminal, run: claude mcp add --transport http ${MCP_SERVER_NAME} ${tools}`,
            `In Claude Code, type /mcp, choose “${MCP_SERVER_NAME}” and sign in.`,
          ],
          copyText: tools,
        }),
        route({
          method: KEY,
          evidence: 'untested',
          steps: keySteps(
            `In a terminal, run: claude mcp add --transport http ${MCP_SERVER_NAME} ${tools} --header "Authorization: Bearer YOUR-KEY"`,
          ),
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
          steps: ['Copy the address.', 'In the settings of Cursor, add an MCP server with this address.', 'Sign in there.'],
          copyText: tools,
        }),
        route({ method: KEY, evidence: 'untested', steps: keySteps(`Write this into the file ~/.cursor/mcp.json: ${cursorEntry}`) }),
      ],
    }),
    McpConnectOption.create({
      id: 'other',
      name: 'Another agent',
      description: 'Any agent on this computer that can use MCP servers or run commands',
      routes: [
        byMessage('tested', addresses),
        route({
          method: CONNECTOR,
          evidence: 'tested',
          steps: ['Copy the address.', 'Add it to your agent as an MCP server (streamable HTTP).', 'Sign in when the agent asks for it.'],
          copyText: tools,
        }),
        route({
          method: KEY,
          evidence: 'tested',
          steps: keySteps(`Add the MCP server ${tools} to your agent, with the header “Authorization: Bearer YOUR-KEY”.`),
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
