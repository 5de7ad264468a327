// A translated text with something else in the place of a mark.
import type { ReactNode } from 'react';

export function around(text: string, mark: string, inside: ReactNode): ReactNode {
  const at = text.indexOf(mark);
  if (at < 0) return text;
  return (
    <>
      {text.slice(0, at)}
      {inside}
      {text.slice(at + mark.length)}
    </>
  );
}
