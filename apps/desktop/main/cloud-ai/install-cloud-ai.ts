// Lets the main window talk to makers of cloud AI, with the person's own keys.
import type { AppWindow, DesktopHost } from '../../platform/host.ts';
import { type AiProviders, installAiProviders } from '../shell/ai-providers.ts';

export interface CloudAiNeeds {
  mainWindow: () => AppWindow | null;
  serviceOrigin: string;
  /** Whether the account behind a window keeps its AI on this computer. */
  privateAiFor: AiProviders['privateAiFor'];
}

export function installCloudAi(host: DesktopHost, needs: CloudAiNeeds): void {
  const { mainWindow, serviceOrigin, privateAiFor } = needs;
  const load = async () => {
    const [{ createKeyStore }, { createProviderKeys }, { createCallRoutes }, { createSendMessage }] =
      await Promise.all([
        import('./key-store.ts'),
        import('./providers.ts'),
        import('./call-route.ts'),
        import('./send-message.ts'),
      ]);
    const keys = createKeyStore(host.app.userData, host.secrets);
    const providers = createProviderKeys({ keys });
    const isPrivate = () => {
      const window = mainWindow();
      return window !== null && privateAiFor(window.contents);
    };
    const routes = createCallRoutes({ apiBase: serviceOrigin, isPrivate, isOnline: () => host.isOnline() });
    return { keys, providers, sendMessage: createSendMessage({ providers, routes }) };
  };
  let loaded: ReturnType<typeof load> | undefined;
  const parts = () => (loaded ??= load());
  installAiProviders(
    host,
    {
      privateAiFor,
      validateApiKey: async (provider, key) => (await parts()).providers.validateApiKey(provider, key),
      // Only keys that were tested come here, and those are of a known maker.
      storeApiKey: async (provider, key) => {
        const { isProvider } = await import('#shared/device-ai/providers.ts');
        if (!isProvider(provider)) throw new Error(`Unsupported AI provider: ${provider}`);
        await (await parts()).keys.storeApiKey(provider, key);
      },
      listProviders: async () => (await parts()).providers.listProviders(),
      setKeySource: async (source) => (await parts()).keys.setKeySource(source),
      async *sendMessage(...request) {
        yield* (await parts()).sendMessage(...request);
      },
    },
    mainWindow,
  );
}
