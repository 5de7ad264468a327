// Sets an address into a sentence as an element of its own: "We sent a code to {email}."
import type { ReactNode } from 'react';

export function withEmail(sentence: string, element: ReactNode): ReactNode {
  const at = sentence.indexOf('{email}');
  if (at < 0) return sentence;
  return (
    <>
      {sentence.slice(0, at)}
      {element}
      {sentence.slice(at + '{email}'.length)}
    </>
  );
}

export function EmailSentence({ sentence, email }: { sentence: string; email: string }): ReactNode {
  const address = (
    <bdi key="email" className="au-address">
      {email}
    </bdi>
  );
  return withEmail(sentence, address);
}
