// What the service has written, where there is room to stress a word.
import type { ReactNode } from 'react';
import { sayParts } from '../words/say.ts';

export function Said({ text }: { text: string | null | undefined }): ReactNode {
  return sayParts(text).map(({ s, em }, i) => (em ? <em key={i}>{s}</em> : s));
}
