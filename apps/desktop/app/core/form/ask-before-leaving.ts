import { useEffect } from 'react';

let isNobodys = false;

/** While something was typed and not sent, the browser asks before it closes the page. */
export function useAskBeforeLeaving(isChanged: boolean): void {
  useEffect(() => (isChanged ? askBeforeLeaving(() => true) : undefined), [isChanged]);
}

/** The same for words that outlive their screen, until the answered function is called. */
export function askBeforeLeaving(holdsWords: () => boolean): () => void {
  const askFirst = (event: Event): void => {
    if (!isNobodys && holdsWords()) event.preventDefault();
  };
  window.addEventListener('beforeunload', askFirst);
  return () => window.removeEventListener('beforeunload', askFirst);
}

/** Its person is gone: asked whether to leave what they have typed, the next one could stay in it. */
export function stopAsking(): void {
  isNobodys = true;
}
