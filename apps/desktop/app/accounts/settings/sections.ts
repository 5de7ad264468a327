// The sections of a person's settings. Each has its id in the address.
import { type LucideIcon, Scale, Settings2, Sparkles, TriangleAlert, User } from 'lucide-react';

export type SettingsSection = 'profile' | 'preferences' | 'ai' | 'legal' | 'danger';

export const SETTINGS_SECTIONS: readonly { id: SettingsSection; label: string; Icon: LucideIcon }[] = [
  { id: 'profile', label: 'settings.section.profile', Icon: User },
  { id: 'preferences', label: 'settings.section.preferences', Icon: Settings2 },
  { id: 'ai', label: 'settings.section.ai', Icon: Sparkles },
  { id: 'legal', label: 'settings.section.legal', Icon: Scale },
  { id: 'danger', label: 'settings.section.danger', Icon: TriangleAlert },
];

/** Without an account there is what this device remembers, and what holds for everybody. */
export function sectionsFor(hasAccount: boolean): typeof SETTINGS_SECTIONS {
  return hasAccount
    ? SETTINGS_SECTIONS
    : SETTINGS_SECTIONS.filter(({ id }) => id === 'preferences' || id === 'legal');
}
