// The makers of cloud AI that a person's own key can be for.

export const AI_PROVIDERS = ['anthropic', 'openai', 'google'] as const;
export type AIProvider = (typeof AI_PROVIDERS)[number];

/** BYOK: only the person's own keys. Veskarune: those that come with the program, and the person's where it has none. */
export type AIKeySource = 'BYOK' | 'Veskarune';
export type AIProviderStatus = 'Connected' | 'Disconnected';

export interface ProviderList {
  keySource: AIKeySource;
  providers: { provider: AIProvider; status: AIProviderStatus }[];
}

export function isProvider(value: unknown): value is AIProvider {
  return (AI_PROVIDERS as readonly unknown[]).includes(value);
}
