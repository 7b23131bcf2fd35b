import type { OnboardingProfessionOptions } from '../../common/services/onboarding.ts';
import { LONGEST_ANSWER, lengthOf } from './onboarding-service.ts';

/** One of the roles offered, or one that the user has typed. The same word may stand in two groups. */
export type RoleAnswer = { readonly groupId: string; readonly option: string } | { readonly typed: string };

/** What the field shows, whichever way the user has answered. */
export const answerText = (answer: RoleAnswer): string => ('typed' in answer ? answer.typed : answer.option);

/** The role to send, or nothing while there is none. */
export function roleOf(answer: RoleAnswer, { groups, allowCustomInput }: OnboardingProfessionOptions): string | undefined {
  if (!('typed' in answer)) return groups.find(({ id }) => id === answer.groupId)?.options.find((option) => option === answer.option);
  const role = answer.typed.trim();
  return allowCustomInput && role && lengthOf(role) <= LONGEST_ANSWER ? role : undefined;
}
