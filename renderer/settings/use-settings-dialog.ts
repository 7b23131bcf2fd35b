import { useCallback, useState } from 'react';
import type { SettingsSection } from '../ui/links/deep-link.ts';
import { useNativeMenuBridge } from '../workspace/native-menu.ts';
import type { SettingsSectionRequest } from './settings-page.tsx';

/** Whether the settings are open, and at which section they were asked for. Nobody has settings while signed out. */
export function useSettingsDialog(available: boolean) {
  const [open, setOpen] = useState(false);
  const [requestedSection, setRequestedSection] = useState<SettingsSectionRequest>();
  if (open && !available) setOpen(false);

  const openSettings = useCallback((id: SettingsSection = 'general') => {
    setRequestedSection((last) => ({ id, sequence: (last?.sequence ?? 0) + 1 }));
    setOpen(true);
  }, []);
  useNativeMenuBridge({ openSettings: useCallback(({ section }) => openSettings(section), [openSettings]) });

  return { open, requestedSection, openSettings, onClose: useCallback(() => setOpen(false), []) };
}
