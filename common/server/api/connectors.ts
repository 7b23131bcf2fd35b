import { area, args, fields, type JsonRecord, member, nothing, post } from '../area.ts';

const connectorList = member<readonly JsonRecord[]>('connector_list', []);
const byName = fields<[name: string]>('name');

/** Connections to other applications, on the agent server. */
export class ConnectorsApi extends area({
  list: post(
    '/agent/connectors/list',
    args(1, ({ search = '', limit = 100 }: { readonly search?: string; readonly limit?: number } = {}) => ({ search, limit })),
    connectorList,
  ),
  detail: post('/agent/connectors/get', byName),
  /** Those that a new user is offered. */
  onboarding: post('/agent/connectors/onboarding', nothing, connectorList),
  cardData: post('/agent/connectors/card-data', fields<[toolkit: string]>('toolkit')),
  connectWithApiKey: post('/agent/connectors/connect', fields<[name: string, apiKey: string]>('name', 'api_key')),
  disconnect: post('/agent/connectors/disconnect', byName),
  startOAuth: post(
    '/agent/connectors/oauth/start',
    args(1, (connector: string | object) => (typeof connector === 'string' ? { connector } : connector)),
  ),
  startNativeAuth: post('/agent/connectors/native/auth/start', byName),
}) {}
