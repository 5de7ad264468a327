/*
 * Tests a key by listing models and streams chat completions, each through a client made for that
 * call.
 */
import OpenAI from 'openai';
import { mustBeDone, TEST_WITHIN_MS, type Vendor, type VendorCall } from './vendor.ts';

const MODEL = 'gpt-4o';

/**
 * Null keeps the library from taking an organization or project from the environment.
 */
const client = ({ key, address }: VendorCall) =>
  new OpenAI({ apiKey: key, organization: null, project: null, ...(address && { baseURL: address }) });

export const vendor: Vendor = {
  async accepts(call) {
    // Without retries, one timeout bounds the attempt.
    await client(call).models.list({ timeout: TEST_WITHIN_MS, maxRetries: 0 });
    return true;
  },
  async *stream({ system, messages, ...call }) {
    const pieces = await client(call).chat.completions.create({
      model: call.model ?? MODEL,
      stream: true,
      messages: [{ role: 'system', content: system }, ...messages],
    });
    for await (const { choices } of pieces) {
      // A piece without choices becomes an empty text.
      yield choices[0]?.delta.content ?? '';
      mustBeDone(choices[0]?.finish_reason);
    }
  },
};
