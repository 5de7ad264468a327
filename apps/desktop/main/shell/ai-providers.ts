// The person's own keys for cloud AI, and replies that those providers stream to the main window.
import type { AIKeySource, ProviderList } from '#shared/device-ai/providers.ts';
import type { AiMessageRequest, EventChannels } from '#shared/shell/channels.ts';
import type { AppWindow, Contents, DesktopHost } from '../../platform/host.ts';
import { answered, failed } from './answers.ts';

/** Where keys are kept and providers are asked. */
export interface AiProviders {
  validateApiKey(provider: string, key: string): Promise<boolean>;
  storeApiKey(provider: string, key: string): Promise<void>;
  listProviders(): Promise<ProviderList>;
  setKeySource(source: AIKeySource): Promise<void>;
  sendMessage(
    provider: string,
    messages: unknown[],
    context: unknown,
    routing: { callId: string; authToken?: string } | null,
    progress: (tokens: number) => void,
  ): AsyncIterable<string>;
  /** Whether the account behind a window keeps its AI on this computer. */
  privateAiFor(contents: Contents): boolean;
}

/**
 * The names here are also the list of providers that 'ai:oauthLogin' accepts, and the page to open
 * is taken from here, not from the request. A new provider needs its entry before its login window
 * can open.
 */
const KEY_PAGES: Record<string, string> = {
  anthropic: 'https://console.anthropic.com/login',
  openai: 'https://platform.openai.com/login',
  google: 'https://aistudio.google.com/app/apikey',
};

/**
 * `mainWindow` is a function because it is asked anew at each login: the window may be null at one
 * call and there at the next.
 */
export function installAiProviders(
  host: DesktopHost,
  providers: AiProviders,
  mainWindow: () => AppWindow | null,
): void {
  // Nothing is read from the provider's page. The call waits until the person closes the window,
  // then answers with a note asking for the key, which comes in by 'ai:connectProvider'.
  host.handle('ai:oauthLogin', async (_from, request) => {
    const provider = String((request as { provider?: unknown } | null)?.provider);
    // `Object.hasOwn` rather than `in`, which would also find inherited names such as
    // 'constructor'. A request without a provider becomes the text 'undefined' and ends here too.
    if (!Object.hasOwn(KEY_PAGES, provider)) return failed(`Unknown provider: ${provider}`);
    const over = mainWindow();
    if (!over) return failed('No window');
    const { contents } = await host.openWindow({
      url: KEY_PAGES[provider]!,
      partition: 'outside',
      title: `Login — ${provider}`,
      width: 600,
      height: 700,
      over,
    });
    await new Promise<void>((closed) => contents.on('gone', () => closed()));
    const note = 'Browser login window closed. Enter your API key from the provider console.';
    return { success: true, note };
  });

  host.handle('ai:connectProvider', (_from, request) =>
    answered(async () => {
      const { provider, apiKey } = request as { provider: string; apiKey: string };
      // The key is tried before it is stored, so a refused one never gets as far as `storeApiKey`.
      // The error thrown here reaches the screen as a failure answer, through `answered`.
      if (!(await providers.validateApiKey(provider, apiKey)))
        throw new Error('Invalid API key. Please check your key and try again.');
      await providers.storeApiKey(provider, apiKey);
      return {};
    }),
  );

  host.handle('ai:listProviders', () => providers.listProviders());
  host.handle('ai:setKeySource', (_from, source) =>
    answered(async () => {
      // Any value but exactly 'BYOK' counts as 'Veskarune', also a missing one.
      await providers.setKeySource(source === 'BYOK' ? source : 'Veskarune');
      return {};
    }),
  );

  host.handle('ai:sendMessage', async ({ contents }, request) => {
    const send = <C extends keyof EventChannels>(channel: C, ...args: Parameters<EventChannels[C]>) =>
      contents.send(channel, ...args);
    // Asked before the request is unpacked, so in private mode no message gets to `sendMessage`.
    // The refusal goes out twice: as an event for whoever follows the stream, and as the answer to
    // the call.
    if (providers.privateAiFor(contents)) {
      console.info('[private-ai] ai:sendMessage refused');
      send('ai:stream-error', 'Not available in Private Mode');
      return failed('Not available in Private Mode');
    }
    try {
      const { provider, messages, context, callId, authToken } = request as AiMessageRequest;
      console.info(
        '[ai:sendMessage] provider:',
        provider,
        'messages:',
        messages.length,
        'callId:',
        callId ?? '(none)',
      );
      let counted = 0;
      const progress = (tokens: number) => {
        // Counts only rise: of the reports 5, 3, 9 the window gets 5 and 9. The negated comparison
        // also drops NaN, which `tokens <= counted` would let through.
        if (typeof tokens !== 'number' || !(tokens > counted)) return;
        counted = tokens;
        try {
          send('ai:stream-progress', tokens);
        } catch {
          // The reply itself will tell that the window has gone.
        }
      };
      // Without a `callId` there is no routing at all, and an `authToken` sent along is dropped
      // with it.
      const routing = callId ? { callId, authToken } : null;
      let chunks = 0;
      // Each piece is passed on before the next is asked for, so order is kept. If `send` throws,
      // the loop ends the provider's iterator and control goes to the catch below.
      for await (const text of providers.sendMessage(provider, messages, context, routing, progress)) {
        send('ai:stream-chunk', text);
        chunks++;
      }
      console.info('[ai:sendMessage] complete, chunks:', chunks);
      send('ai:stream-end');
      return { success: true };
    } catch (error) {
      const message = error instanceof Error ? error.message : String(error);
      console.warn('[ai:sendMessage] error:', message);
      // The reply may have failed because the window went away, so it is told only while it lives.
      // The answer is returned either way, and pieces already sent stay sent.
      if (contents.isAlive()) send('ai:stream-error', message);
      return failed(message);
    }
  });
}
