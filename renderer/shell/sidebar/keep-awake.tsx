import Coffee from 'lucide-react/icons/coffee';
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { createLogger } from '../../../common/logger.ts';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Tooltip } from '../../ui/controls/tooltip.tsx';
import { notify } from '../../ui/notices/notify.ts';
import { shellIsNightlyOrDev } from '../edition.ts';

const logger = createLogger('keep-awake');

/** Follows whether the computer is kept awake, which any window can change. */
export function useKeepAwake() {
  const { t } = useTranslation();
  const visible = window.zelu !== undefined && shellIsNightlyOrDev();
  const bridge = visible ? window.zelu?.keepAwake : undefined;
  /** Nothing until it is known. */
  const [enabled, setEnabled] = useState<boolean>();
  const [changing, setChanging] = useState(false);
  /** Counts the pushes: each is newer than an answer that was asked for before it. */
  const pushes = useRef(0);

  useEffect(() => {
    if (!bridge) return;
    let isCurrent = true;
    const stop = bridge.onChanged((state) => {
      pushes.current++;
      setEnabled(state);
    });
    const seen = pushes.current;
    bridge.getEnabled().then(
      (state) => isCurrent && seen === pushes.current && setEnabled(state),
      (failure) => logger.warn('Failed to read power state.', failure),
    );
    return () => {
      isCurrent = false;
      stop();
    };
  }, [bridge]);

  const toggle = async () => {
    if (!bridge || enabled === undefined || changing) return;
    const wanted = !enabled;
    const seen = pushes.current;
    const complain = () => {
      if (wanted) notify.error(t('navigation.keepAwake.error'));
    };
    setChanging(true);
    try {
      const state = await bridge.setEnabled(wanted);
      if (seen === pushes.current) setEnabled(state);
      if (!state) complain();
    } catch (failure) {
      logger.warn('Failed to change power state.', failure);
      complain();
    }
    setChanging(false);
  };

  return { visible, enabled: enabled === true, disabled: enabled === undefined || changing, toggle };
}

export function KeepAwakeButton() {
  const { t } = useTranslation();
  const { visible, enabled, disabled, toggle } = useKeepAwake();
  if (!visible) return null;
  return (
    <IconButton
      label={t('navigation.keepAwake.label')}
      variant="ghost"
      size="sm"
      className="zelu-tooltip"
      data-toolbar
      data-shell-part="sidebar-keep-awake-button"
      aria-pressed={enabled}
      disabled={disabled}
      onClick={toggle}
    >
      <Coffee {...iconStroke(16)} aria-hidden />
      <Tooltip label={t(enabled ? 'navigation.keepAwake.on' : 'navigation.keepAwake.off')} />
    </IconButton>
  );
}
