// The person's own keys for cloud AI and those that come with the program: which of them can be used, and for what.
import { AI_PROVIDERS, type AIProvider, isProvider, type ProviderList } from '#shared/device-ai/providers.ts';
import type { KeyStore } from './key-store.ts';
import { loadVendor } from './load-vendor.ts';

export interface ProviderKeys {
  validateApiKey(provider: string, key: string): Promise<boolean>;
  getBundledKey(provider: AIProvider): string | undefined;
  /** The model that a setting names for calls for which the service names none. */
  getNamedModel(provider: AIProvider): string | undefined;
  /** Fails with a message for the person. */
  resolveApiKey(provider: AIProvider): Promise<string>;
  listProviders(): Promise<ProviderList>;
}

export interface ProviderKeysNeeds {
  keys: KeyStore;
  /** Keys that come with the program; none unless its environment names some. */
  env?: NodeJS.ProcessEnv;
  /** Other addresses than the makers' own. */
  addresses?: Partial<Record<AIProvider, string>>;
}

const NAMES: Record<AIProvider, string> = { anthropic: 'Anthropic', openai: 'OpenAI', google: 'Google' };

export function createProviderKeys({ keys, env = process.env, addresses }: ProviderKeysNeeds): ProviderKeys {
  const setting = (name: string, provider: AIProvider) =>
    env[`LX_AI_${name}_${provider.toUpperCase()}`]?.trim() || undefined;
  const getBundledKey = (provider: AIProvider) => setting('KEY', provider);
  const getNamedModel = (provider: AIProvider) => setting('MODEL', provider);
  return {
    getBundledKey,
    getNamedModel,
    async validateApiKey(provider, key) {
      if (!isProvider(provider) || !key) return false;
      try {
        const vendor = await loadVendor(provider);
        return await vendor.accepts({ key, address: addresses?.[provider], model: getNamedModel(provider) });
      } catch {
        return false;
      }
    },
    async resolveApiKey(provider) {
      const source = await keys.keySource();
      console.info('[ai-providers] provider:', provider, 'keys:', source);
      const name = NAMES[provider];
      if (source === 'BYOK') {
        const own = await keys.getApiKey(provider);
        if (own) return own;
        throw new Error(`No API key configured for ${name}. Go to AI Provider Settings to add your key.`);
      }
      const bundled = getBundledKey(provider);
      console.info('[ai-providers] a key comes with the program:', bundled ? 'yes' : 'no');
      const key = bundled ?? (await keys.getApiKey(provider).catch(() => undefined));
      if (key) return key;
      throw new Error(
        `AI provider ${name} is not available. Please switch to BYOK mode and add your own API key.`,
      );
    },
    async listProviders() {
      const keySource = await keys.keySource();
      const isConnected = async (provider: AIProvider) =>
        (keySource === 'Veskarune' && getBundledKey(provider) !== undefined) ||
        Boolean(await keys.getApiKey(provider).catch(() => undefined));
      const providers = AI_PROVIDERS.map(async (provider) => ({
        provider,
        status: (await isConnected(provider)) ? ('Connected' as const) : ('Disconnected' as const),
      }));
      return { keySource, providers: await Promise.all(providers) };
    },
  };
}
