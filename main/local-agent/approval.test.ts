import { expect, it, vi } from 'vitest';
import { askAgentApproval } from './approval.ts';

it.each([
  ['tool', 0, 'Zelu wants to use a tool on this Mac', 'allow_once'],
  ['toString', 1, 'Zelu is asking for permission', 'deny'],
])('asks about a job of the kind "%s" with all that it will do', async (kind, pressed, title, decision) => {
  const command = 'x'.repeat(5000);
  const showMessage = vi.fn(async () => pressed);
  const focus = vi.fn();
  expect(await askAgentApproval({ kind, summary: 'Run this', detail: { command } }, { showMessage }, focus)).toBe(decision);
  const detail = `Run this\n\n{\n "command": "${command}"\n}`;
  expect(showMessage).toHaveBeenCalledWith({ type: 'info', title, detail, buttons: ['Allow once', 'Deny'], defaultButton: 1 });
  expect(focus).toHaveBeenCalled();
});
