import { useCallback, useEffect, useMemo, useRef } from 'react';
import { zeluAgentSdk } from '../../../common/server/runtime.ts';
import { useServerRoute } from '../../server/auth-state.tsx';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import type { SkillItem } from '../../workspace/chat-records.ts';
import { type WorkspaceOpenTarget, workspaceEntityTarget } from '../../workspace/navigation/targets.ts';
import type { ComposerSkills } from './composer-controls.ts';
import type { ComposerSnapshot } from './composer-model.ts';
import { mapComposerSkillCatalog } from './mentions.ts';

const COMPOSER_SKILLS_REQUEST = { limit: 50 };
const COMPOSER_SKILLS_REFRESH_MS = 120_000;
const QUERY = { request: COMPOSER_SKILLS_REQUEST, cacheSettings: { refreshInterval: COMPOSER_SKILLS_REFRESH_MS } };

type OpenRoute = (target: WorkspaceOpenTarget) => void;

const useSkillOpener = (onOpenRoute: OpenRoute | undefined) => {
  const open = useCallback(({ id }: SkillItem) => onOpenRoute?.(workspaceEntityTarget('skill', id)), [onOpenRoute]);
  return onOpenRoute && open;
};

/** The skills of the signed-in user. A run may have made or changed one, so each that succeeds has them read again. */
export function useComposerSkills(visible: boolean, onOpenRoute?: OpenRoute, mainChatSuccessNonce = 0) {
  const { enabled: isSignedIn } = useServerRoute();
  const enabled = isSignedIn && visible;
  const { data, mutate } = useZeluQuery(zeluAgentSdk.memory.skillsList, zeluQueryOptions({ ...QUERY, enabled }));
  const lastNonce = useRef(mainChatSuccessNonce);
  useEffect(() => {
    if (!enabled || mainChatSuccessNonce === lastNonce.current) return;
    lastNonce.current = mainChatSuccessNonce;
    // The query itself tells of a failure.
    if (mainChatSuccessNonce > 0) void mutate().catch(() => {});
  }, [enabled, mainChatSuccessNonce, mutate]);

  const onOpen = useSkillOpener(onOpenRoute);
  return useMemo(() => {
    const { pickerItems: items, messageItems } = mapComposerSkillCatalog(data);
    return messageItems.length > 0 ? { items, messageItems, ...(onOpen && { onOpen }) } : undefined;
  }, [data, onOpen]);
}

type Catalog = Pick<ComposerSkills, 'items' | 'messageItems' | 'onOpen'>;

/** A skill that was chosen stays so, and is recognised, when the list no longer has it. */
export function withSelectedSkill(catalog: Catalog | undefined, selected: SkillItem | null): Catalog | undefined {
  if (!selected) return catalog;
  if (!catalog) return { items: [selected], messageItems: [selected] };
  const isKnown = catalog.messageItems.some(({ id, command }) => id === selected.id && command === selected.command);
  return isKnown ? catalog : { ...catalog, messageItems: [...catalog.messageItems, selected] };
}

export function useChatComposerSkillControls(
  { selectedSkill: selected, selectSkill: onSelect }: Pick<ComposerSnapshot, 'selectedSkill' | 'selectSkill'>,
  onOpenRoute?: OpenRoute,
  mainRunSuccessNonce = 0,
  wanted = true,
): ComposerSkills | undefined {
  const catalog = useComposerSkills(wanted, onOpenRoute, mainRunSuccessNonce);
  const onOpen = useSkillOpener(onOpenRoute);
  return useMemo(() => {
    const offered = wanted ? withSelectedSkill(catalog, selected) : undefined;
    return offered && { ...offered, selected, onSelect, ...(onOpen && { onOpen }) };
  }, [wanted, catalog, selected, onSelect, onOpen]);
}
