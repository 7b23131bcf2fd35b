import { once } from 'node:events';
import type { Server } from 'node:http';
import { type AddressInfo, createServer, type ListenOptions, type Server as SocketServer } from 'node:net';
import { networkInterfaces } from 'node:os';
import { writeOwnerOnlyFileAtomicSync } from '../platform/owner-only-file.ts';
import { randomPort, readKnownPorts } from './known-ports.mjs';

export interface Ports {
  readonly api: number;
  readonly agent: number;
}

const HOST = '127.0.0.1';
/** Where browsers look first for the web sites, whose names end in "localhost". */
const SITE_HOST = '::1';

/** A port that can't be had, in one line that says what to do. */
export class PortFailure extends Error {}

const MAX_TRIES = 100;

/**
 * Opens both servers on the ports that the file names, or on new ones, which the file then keeps:
 * sessions and drafts belong to an address. The launcher gets their sockets, and hands them to the service that takes
 * this one's place, whose `descriptors` they are.
 */
export async function listenOnKnownPorts(file: string, api: Server, agent: Server, descriptors: readonly number[]): Promise<Ports> {
  // Without it, another program could answer in place of the sites, and be told the keys of shared recaps.
  const sites = createServer((socket) => api.emit('connection', socket));
  const [apiSocket, agentSocket, sitesSocket] = descriptors;
  if (apiSocket && agentSocket) {
    const ports = { api: await listen(api, { fd: apiSocket }), agent: await listen(agent, { fd: agentSocket }) };
    if (sitesSocket) await listen(sites, { fd: sitesSocket });
    return ports;
  }
  const known: Partial<Ports> = readKnownPorts(file) ?? {};
  const open = async (server: Server, port?: number) => (port ? openKnown(server, port, file) : openNew(server));
  const ports = { api: await open(api, known.api), agent: await open(agent, known.agent) };
  const hasSiteHost = Object.values(networkInterfaces()).some((all) => all?.some(({ address }) => address === SITE_HOST));
  if (hasSiteHost) await openKnown(sites, ports.api, file, SITE_HOST);
  // A full disk must not keep a service from starting that has nothing new to store.
  if (ports.api !== known.api || ports.agent !== known.agent) writeOwnerOnlyFileAtomicSync(file, JSON.stringify(ports));
  // As a server, the launcher would take connections from it. The bare socket only keeps the port.
  for (const server of [api, agent, sites].filter(({ listening }) => listening)) {
    process.send?.({ type: 'listening' }, (server as SocketServer & { readonly _handle: SocketServer })._handle);
  }
  return ports;
}

async function listen(server: SocketServer, where: ListenOptions | { readonly fd: number }): Promise<number> {
  server.listen(where);
  await once(server, 'listening');
  return (server.address() as AddressInfo).port;
}

async function openKnown(server: SocketServer, port: number, file: string, host = HOST): Promise<number> {
  try {
    return await listen(server, { port, host });
  } catch (failure) {
    throw new PortFailure(
      isTaken(failure)
        ? `Another program uses port ${port}, which Zelu's local service needs. End that program, then start Zelu again.`
        : `Zelu's local service can't use port ${port}, which ${file} names. Delete that file, then start Zelu again.`,
    );
  }
}

async function openNew(server: SocketServer): Promise<number> {
  for (let tries = 1; ; tries++) {
    try {
      return await listen(server, { port: randomPort(), host: HOST });
    } catch (failure) {
      if (!isTaken(failure) || tries === MAX_TRIES) throw failure;
    }
  }
}

const isTaken = (failure: unknown) => (failure as NodeJS.ErrnoException).code === 'EADDRINUSE';
