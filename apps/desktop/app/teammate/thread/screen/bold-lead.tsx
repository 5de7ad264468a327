import type { ReactNode } from 'react';

/** In all the languages that people read here. */
const COMMA = /[,，、،]/;

/** A sentence with its first words in bold, up to the comma; all of it where there is none. */
export function boldLead(sentence: string): ReactNode {
  const at = sentence.search(COMMA);
  if (at <= 0) return <strong>{sentence}</strong>;
  return (
    <>
      <strong>{sentence.slice(0, at)}</strong>
      {sentence.slice(at)}
    </>
  );
}
