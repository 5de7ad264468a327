// Older addresses kept places and flow steps in the fragment. They are rewritten once, before anything reads the
// address.
import { editQuery } from './address-bar.ts';
import type { CreateFlowStep } from './create-session-address.ts';

const LEGACY_FLOW_HASH_TO_STEP: Record<string, CreateFlowStep> = {
  '#workspace-confirmation': 'workspace-confirmation',
  '#ai-intake': 'ai-intake',
  '#planning': 'planning',
};

/** The settings of the person and of the workspace: their fragment, their parameter, the section shown first. */
const LEGACY_SETTINGS = [
  { fragment: /^#settings(?:\/([a-z]+))?$/i, param: 'settings', first: 'profile' },
  { fragment: /^#workspace-settings(?:\/([a-z]+))?$/i, param: 'wsSettings', first: 'general' },
];

export function migrateLegacyFragmentToQuery(): void {
  if (typeof location === 'undefined' || !location.hash) return;
  const fragment = location.hash;
  editQuery((params) => {
    const setOnce = (name: string, value: string | undefined): boolean => {
      if (!value || params.has(name)) return false;
      params.set(name, value);
      return true;
    };
    if (setOnce('step', LEGACY_FLOW_HASH_TO_STEP[fragment])) return true;
    return LEGACY_SETTINGS.some(({ fragment: pattern, param, first }) => {
      const match = pattern.exec(fragment);
      return match !== null && setOnce(param, match[1]?.toLowerCase() ?? first);
    });
  }, '');
}
