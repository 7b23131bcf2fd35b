import { MCP_SERVER_NAME } from '../../common/outside-agents.ts';

/** What the user copies into an agent to give it a new key. Agents read English. */

/** For agents that set themselves up. */
export const mcpSetupPrompt = (mcpUrl: string, apiKey: string): string =>
  `Configure my Zelu memory as a user-level, global HTTP MCP server for the agent client that you are running in, so that this client can use it in all projects on this computer.

Configuration:
- MCP name: ${MCP_SERVER_NAME}
- Server URL: ${mcpUrl}
- HTTP header: Authorization: Bearer ${apiKey}

Requirements:
1. Find out which client you are running in. Use only the user-level or global MCP configuration that this client officially supports, never the file or command of another client.
2. Configure it on the local computer, as the operating-system user under whom this client runs. If you are running in a cloud task, a remote sandbox, a container or a remote shell, or can't reach the local configuration, write nothing: stop, and tell me to run this set-up from the local client.
3. Use the Streamable HTTP transport and send the "Authorization" header with every MCP request. Leave all other MCP settings as they are, and create no configuration for a single project.
4. Never reveal the complete key in replies, logs, the output of commands or code blocks. Name it only by its last four characters.
5. Reload or restart the client. Then check in its own MCP status or command line that "${MCP_SERVER_NAME}" is connected and offers the tools "zelu_search_memory" and "zelu_get_memory".
6. In a fresh local run of the client, really call "zelu_search_memory" and, if it finds something, "zelu_get_memory" with the most relevant "ref_id". Report success only after a real tool call has succeeded.
7. End with a report of nothing but: the client that you found, the scope or path of the configuration with the key masked, the state of the connection, the tools that you found, and what the real tool call answered. If a step has failed, report "Not completed" and exactly what I have to do next.`;

/** For those who write the configuration of their agent themselves. */
export const mcpConfigurationJson = (mcpUrl: string, apiKey: string): string =>
  JSON.stringify({ mcpServers: { [MCP_SERVER_NAME]: { url: mcpUrl, headers: { Authorization: `Bearer ${apiKey}` } } } }, null, 2);
