// Shows something over the whole teammate screen, wherever in it the piece stands that opens it.
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';

/** The class of the teammate's outermost element. */
const ROOT = '.tm';

export function OnScreen({ children }: { children: ReactNode }): ReactNode {
  const place = useRef<HTMLSpanElement>(null);
  const [root, setRoot] = useState<Element | null>(null);
  useLayoutEffect(() => setRoot(place.current!.closest(ROOT) ?? document.body), []);
  return root ? createPortal(children, root) : <span ref={place} hidden />;
}
