import { area, args, fields, post, postForm, request } from '../area.ts';
import { type FileArgument, formOf } from '../forms.ts';

export interface SupportReport {
  readonly client_request_id: string;
  readonly category: string;
  readonly description?: string | null;
  readonly screen_route?: string | null;
  readonly screenshot?: FileArgument | null;
  readonly filename?: string;
}

const reportForm = ({ client_request_id, category, description, screen_route, screenshot, filename }: SupportReport) =>
  formOf(
    ['client_request_id', client_request_id],
    ['category', category],
    ['description', description],
    ['screen_route', screen_route],
    ['screenshot', screenshot, filename || 'screenshot'],
  );

/** What users think of answers, and their reports to support, on the API server. */
export class FeedbackApi extends area({
  supportReport: postForm('/feedback/reports', args(1, reportForm)),
  content: post('/feedback/content', request()),
  current: post('/feedback/content/current', fields<[targets: readonly object[]]>('targets')),
  signal: post('/feedback/signals', request()),
}) {}
