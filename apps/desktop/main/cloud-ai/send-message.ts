// Streams a cloud model's reply about a page or an element of it.
import { isProvider } from '#shared/device-ai/providers.ts';
import type { CallRoutes } from './call-route.ts';
import { loadVendor } from './load-vendor.ts';
import type { ProviderKeys } from './providers.ts';
import type { ChatMessage } from './vendor.ts';

export interface ElementContext {
  pageTitle?: string;
  cssSelector?: string;
  elementHtml?: string;
}

/**
 * Without a `callId` no route is looked up. `inputTokens` lets the route pick a model for long
 * input.
 */
export interface RoutingRequest {
  callId?: string;
  authToken?: string;
  inputTokens?: number;
}

export interface SendMessageNeeds {
  providers: Pick<ProviderKeys, 'resolveApiKey' | 'getNamedModel'>;
  routes: Pick<CallRoutes, 'resolveCallRoute'>;
  addresses?: Partial<Record<string, string>>;
}

/**
 * A rough rate for showing progress, not a maker's own count.
 */
const CHARACTERS_PER_TOKEN = 4;

export function createSendMessage({ providers, routes, addresses }: SendMessageNeeds) {
  return async function* sendMessage(
    provider: string,
    messages: readonly unknown[],
    context: unknown,
    routing: RoutingRequest | null,
    onProgress: (tokens: number) => void,
  ): AsyncGenerator<string, void> {
    const { callId, authToken, inputTokens } = routing ?? {};
    // A rejection here ends the send before a key is read or a maker is asked.
    const route = callId ? await routes.resolveCallRoute(callId, authToken, { inputTokens }) : undefined;
    const named = isProvider(route?.vendor) ? route.vendor : undefined;
    // Whoever has a key for one maker only is answered by that one.
    const namedKey = named && (await providers.resolveApiKey(named).catch(() => undefined));
    // If the caller says Anthropic and the route says OpenAI with "big", OpenAI answers when it
    // has a key. Otherwise Anthropic does, and "big" is not passed on, since the route's model
    // counts only for the route's own maker.
    const used = namedKey ? named : provider;
    if (!isProvider(used)) throw new Error(`Unsupported AI provider: ${used}`);
    // Unlike the lookup above, a failure here reaches the person, as there is no other maker to
    // turn to.
    const key = namedKey ?? (await providers.resolveApiKey(used));
    const vendor = await loadVendor(used);
    const reply = vendor.stream({
      key,
      address: addresses?.[used],
      system: buildSystemPrompt(context),
      model: (route?.vendor === used && route.model) || providers.getNamedModel(used),
      messages: messages.filter(isMessage).filter(({ role }) => role !== 'system'),
    });
    let characters = 0;
    for await (const text of reply) {
      if (text === '') continue;
      // Progress is told only when the rounded total grows: going from 3 to 6 characters moves it
      // from 1 to 2, while going from 3 to 4 leaves it at 1 and calls nothing.
      const before = Math.ceil(characters / CHARACTERS_PER_TOKEN);
      characters += text.length;
      const tokens = Math.ceil(characters / CHARACTERS_PER_TOKEN);
      try {
        if (tokens > before) onProgress(tokens);
      } catch {
        // Nobody listens to the count; the reply goes on.
      }
      yield text;
    }
  };
}

const SYSTEM_PROMPT =
  'You are an AI assistant integrated into Lumivex, a collaborative HTML editor. Help the user edit, improve, and understand HTML content. When suggesting changes, provide the updated HTML code. Be concise and practical.';

/**
 * Empty or absent fields get no line, but any object, even an empty one, brings the heading.
 */
export function buildSystemPrompt(context: unknown): string {
  if (!context || typeof context !== 'object') return SYSTEM_PROMPT;
  const { pageTitle, cssSelector, elementHtml } = context as ElementContext;
  return [
    `${SYSTEM_PROMPT}\n\nContext about the element the user is working with:`,
    ...(pageTitle ? [`Page title: ${pageTitle}`] : []),
    ...(cssSelector ? [`CSS selector: ${cssSelector}`] : []),
    ...(elementHtml ? [`Element HTML:\n\`\`\`html\n${elementHtml}\n\`\`\``] : []),
  ].join('\n');
}

function isMessage(value: unknown): value is ChatMessage {
  // `Object` turns null and undefined into an empty object, so such entries are filtered out
  // instead of throwing.
  const { role, content } = Object(value) as Partial<ChatMessage>;
  return typeof role === 'string' && typeof content === 'string';
}
