import type { Desktop } from '../../platform/desktop/api.ts';
import type { ApprovalRequest } from './messages.ts';
import type { ApprovalDecision } from './process.ts';

const HEADLINES: Readonly<Record<string, string>> = {
  skill: 'Zelu wants to run a job on this Mac',
  tool: 'Zelu wants to use a tool on this Mac',
  member: 'Zelu wants to perform an action on this Mac',
  consequential: 'Zelu wants to do something with real-world effects',
};

/** All of it, however long: nobody may allow what they can't read to its end. */
export function describeDetail(detail: object = {}): string {
  return Object.keys(detail).length > 0 ? JSON.stringify(detail, undefined, 1) : '';
}

/** Asks the user about a job of the agent. Who closes the question denies it. */
export async function askAgentApproval(
  { kind, summary, detail }: Pick<ApprovalRequest, 'kind' | 'summary' | 'detail'>,
  desktop: Pick<Desktop, 'showMessage'>,
  focusApplication: () => void,
): Promise<ApprovalDecision> {
  focusApplication();
  const button = await desktop.showMessage({
    type: 'info',
    title: Object.hasOwn(HEADLINES, kind) ? String(HEADLINES[kind]) : 'Zelu is asking for permission',
    detail: [summary, describeDetail(detail)].filter(Boolean).join('\n\n'),
    buttons: ['Allow once', 'Deny'],
    defaultButton: 1,
  });
  return button === 0 ? 'allow_once' : 'deny';
}
