// Tells the settings that somebody has typed something which isn't saved or sent yet.
import { useEffect } from 'react';
import type { SettingsTabProps } from './settings-host.ts';

export function useNoteUnsaved(isUnsaved: boolean, onUnsaved?: SettingsTabProps['onUnsaved']): void {
  useEffect(() => {
    onUnsaved?.(isUnsaved);
    return () => onUnsaved?.(false);
  }, [isUnsaved, onUnsaved]);
}
