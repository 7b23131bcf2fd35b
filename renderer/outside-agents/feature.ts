import type { AuthUserInfo } from '../../common/sign-in.ts';

/** Lets agents outside of Zelu read the account's memory. */
export const EXTERNAL_AGENT_MEMORY_FEATURE = 'external_agent_memory';

export const hasEnabledFeature = (userinfo: Pick<AuthUserInfo, 'enabledFeatures'> | null | undefined, feature: string): boolean =>
  userinfo?.enabledFeatures?.includes(feature) ?? false;
