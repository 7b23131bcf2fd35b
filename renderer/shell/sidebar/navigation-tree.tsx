import ChevronDown from 'lucide-react/icons/chevron-down';
import Command from 'lucide-react/icons/command';
import { useId } from 'react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import {
  primaryNavigationEntries,
  routeLabelKeys,
  sidebarShortcutRouteIds,
  workspaceRouteIcons,
} from '../../workspace/navigation/primary-navigation.ts';
import type { WorkspaceRouteId, WorkspaceTopRouteId } from '../../workspace/navigation/targets.ts';
import styles from './navigation-tree.module.css';
import { SidebarRoutineAvatars } from './routine-avatars.tsx';

export interface NavigationTreeProps {
  platform: string;
  /** The route of the active tab, whatever page lies on top of it. */
  activeRouteId: WorkspaceRouteId;
  memoryExpanded: boolean;
  /** Shows the digit that opens each place. */
  showShortcuts: boolean;
  onToggleMemoryExpanded(): void;
  onOpen(routeId: WorkspaceTopRouteId): void;
}

/** The places of the workspace. */
export function NavigationTree({
  platform,
  activeRouteId,
  memoryExpanded,
  showShortcuts,
  onToggleMemoryExpanded,
  onOpen,
}: NavigationTreeProps) {
  const { t } = useTranslation();
  const childrenId = useId();
  const place = (routeId: WorkspaceTopRouteId, standsForOthers = false) => (
    <RouteButton
      platform={platform}
      routeId={routeId}
      active={routeId === activeRouteId}
      highlighted={standsForOthers}
      showShortcut={showShortcuts}
      onOpen={onOpen}
    />
  );
  return (
    <ul className={styles.tree}>
      {primaryNavigationEntries.map((entry) => {
        if (entry.kind === 'route') return <li key={entry.id}>{place(entry.route)}</li>;
        // The group's button is lit for pages of the memory whose own button doesn't show.
        const isChildActive = entry.children.some(({ id }) => id === activeRouteId);
        const standsForOthers = isChildActive ? !memoryExpanded : activeRouteId.startsWith(`${entry.id}.`);
        return (
          <li key={entry.id}>
            <div className={styles.group}>
              {place(entry.route, standsForOthers)}
              <IconButton
                label={t('navigation.memory.toggleChildren')}
                variant="ghost"
                size="xs"
                className={styles.disclosure}
                data-shell-part="memory-disclosure"
                data-covered={showShortcuts || undefined}
                aria-expanded={memoryExpanded}
                aria-controls={childrenId}
                onClick={onToggleMemoryExpanded}
              >
                <ChevronDown {...iconStroke(14)} aria-hidden />
              </IconButton>
            </div>
            <div
              id={childrenId}
              className={styles.children}
              data-shell-part="memory-children"
              data-expanded={memoryExpanded}
              inert={!memoryExpanded}
            >
              <ul className={styles.tree}>
                {entry.children.map(({ id }) => (
                  <li key={id}>{place(id)}</li>
                ))}
              </ul>
            </div>
          </li>
        );
      })}
    </ul>
  );
}

interface RouteButtonProps {
  platform: string;
  routeId: WorkspaceTopRouteId;
  active: boolean;
  /** The active place has no button of its own in sight. */
  highlighted: boolean;
  showShortcut: boolean;
  onOpen(routeId: WorkspaceTopRouteId): void;
}

function RouteButton({ platform, routeId, active, highlighted, showShortcut, onOpen }: RouteButtonProps) {
  const { t } = useTranslation();
  const Icon = workspaceRouteIcons[routeId];
  const digit = sidebarShortcutRouteIds().indexOf(routeId) + 1;
  return (
    <button
      type="button"
      className={styles.route}
      data-route-id={routeId}
      data-active={active || highlighted}
      aria-current={active ? 'page' : undefined}
      onClick={() => onOpen(routeId)}
    >
      <Icon {...iconStroke(16)} aria-hidden />
      <span className={styles.label}>{t(routeLabelKeys[routeId])}</span>
      {routeId === 'sidekick' && (
        <span className={styles.avatars} data-covered={showShortcut || undefined}>
          <SidebarRoutineAvatars />
        </span>
      )}
      {digit > 0 && <ShortcutHint platform={platform} digit={digit} visible={showShortcut} />}
    </button>
  );
}

function ShortcutHint({ platform, digit, visible }: { platform: string; digit: number; visible: boolean }) {
  const { t } = useTranslation();
  return (
    <kbd className={styles.hint} data-visible={visible} aria-hidden>
      {/* The font's own sign is too heavy beside a digit. */}
      {platform === 'darwin' ? <Command size={11} strokeWidth={2.25} /> : `${t('desktop.key.control')} `}
      {digit}
    </kbd>
  );
}
