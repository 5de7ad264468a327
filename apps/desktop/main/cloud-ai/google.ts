/*
 * Tests a key and streams a chat through Google's client, with both built on `client`, which makes
 * a new one for each call.
 */
import { GoogleGenAI } from '@google/genai';
import { mustBeDone, TEST_WITHIN_MS, type Vendor, type VendorCall } from './vendor.ts';

const MODEL = 'gemini-2.5-flash';

const client = ({ key, address }: VendorCall, timeout?: number) =>
  new GoogleGenAI({ apiKey: key, vertexai: false, httpOptions: { baseUrl: address, timeout } });

export const vendor: Vendor = {
  async accepts(call) {
    const answer = await client(call, TEST_WITHIN_MS).models.generateContent({
      model: call.model ?? MODEL,
      contents: 'Hi',
    });
    return typeof answer.text === 'string';
  },
  async *stream({ system, messages, ...call }) {
    // The chat takes earlier turns as history and the newest message apart, so an empty list can't
    // be sent.
    const last = messages.at(-1);
    if (!last) throw new Error('No messages provided');
    const chat = client(call).chats.create({
      model: call.model ?? MODEL,
      config: { systemInstruction: system },
      history: messages.slice(0, -1).map(({ role, content }) => ({
        role: role === 'assistant' ? 'model' : 'user',
        parts: [{ text: content }],
      })),
    });
    for await (const piece of await chat.sendMessageStream({ message: last.content })) {
      // The text goes out before the check, as the last piece may hold both text and the reason
      // for the end.
      yield piece.text ?? '';
      mustBeDone(piece.candidates?.[0]?.finishReason);
    }
  },
};
