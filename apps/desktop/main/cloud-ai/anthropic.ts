/*
 * Talks to Anthropic's Messages API in two ways: a tiny request that shows whether a key and model
 * are accepted, and a streamed reply passed on piece by piece as text. Both build a new client
 * from the call's own key and address, so no state is shared between calls.
 */
import Anthropic from '@anthropic-ai/sdk';
import { mustBeDone, TEST_WITHIN_MS, type Vendor, type VendorCall } from './vendor.ts';

const MODEL = 'claude-haiku-4-5-20251001';
const MOST_TOKENS = 8192;

// The key alone counts, whatever this computer's environment holds for other programs.
const client = ({ key, address }: VendorCall) =>
  new Anthropic({ apiKey: key, authToken: null, ...(address && { baseURL: address }) });

export const vendor: Vendor = {
  async accepts(call) {
    const hello = { role: 'user', content: 'Hi' } as const;
    // One token and no retries: the answer's words don't matter, and a failure should show at
    // once.
    const answer = await client(call).messages.create(
      { model: call.model ?? MODEL, max_tokens: 1, messages: [hello] },
      { timeout: TEST_WITHIN_MS, maxRetries: 0 },
    );
    return Boolean(answer.id);
  },
  async *stream({ system, messages, ...call }) {
    const events = await client(call).messages.create({
      model: call.model ?? MODEL,
      max_tokens: MOST_TOKENS,
      system,
      stream: true,
      messages: messages.map(({ role, content }) => ({
        role: role === 'assistant' ? 'assistant' : 'user',
        content,
      })),
    });
    for await (const event of events) {
      if (event.type === 'content_block_delta' && event.delta.type === 'text_delta') yield event.delta.text;
      // The stop reason comes after the text, so a reader already has every piece when mustBeDone
      // judges the ending.
      if (event.type === 'message_delta') mustBeDone(event.delta.stop_reason);
    }
  },
};
