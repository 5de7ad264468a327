// The onboarding flow that an address asks for.
import { addressQuery } from './address-bar.ts';

const MODES = ['templates', 'AI-prompt', 'clone-site', 'upload'] as const;

export interface OnboardingState {
  mode: (typeof MODES)[number] | null;
  /** The site to clone. */
  site: string | null;
  templateIds: string[] | null;
  category: string | null;
}

export function parseOnboarding(params: URLSearchParams = addressQuery()): OnboardingState {
  const asked = params.get('onboarding');
  return {
    mode: MODES.find((mode) => mode === asked) ?? null,
    site: params.get('site'),
    templateIds: templateIdsOf(params.get('template_ids')),
    category: params.get('category'),
  };
}

/** A JSON list, or texts joined by commas. What cannot be read gives no list. */
function templateIdsOf(text: string | null): string[] | null {
  if (text === null) return null;
  if (!text.startsWith('[')) {
    return text
      .split(',')
      .map((id) => id.trim())
      .filter(Boolean);
  }
  try {
    const ids: unknown = JSON.parse(text);
    return Array.isArray(ids) ? ids.filter((id) => typeof id === 'string') : null;
  } catch {
    return null;
  }
}
