// What a window is told before a tool runs, so that it can show what Vyr is doing.
import { extensionOf } from '../files/file-kind.ts';
import type { ChatEvent } from './chat-events.ts';

const READING = ['read_file', 'read_chat_file', 'query_data'];

export function toolEvent(name: string, input: Record<string, unknown>): ChatEvent {
  if (name !== 'make') return { type: 'activity', kind: READING.includes(name) ? 'read' : 'search' };
  const words = (value: unknown) => (typeof value === 'string' ? value : '');
  return { type: 'making', kind: words(input.type) || extensionOf(words(input.filename)) || 'file' };
}
