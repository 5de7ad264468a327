import { useEffect } from 'react';

let isNobodys = false;
const holders = new Set<() => boolean>();

/** While something was typed and not sent, the browser asks before it closes the page. */
export function useAskBeforeLeaving(isChanged: boolean): void {
  useEffect(() => (isChanged ? askWhile(() => true) : undefined), [isChanged]);
}

/** The same for words that are kept while their screen is closed: once told, for as long as the app is open. */
export function askBeforeLosing(holdsWords: () => boolean): void {
  if (holders.has(holdsWords)) return;
  holders.add(holdsWords);
  askWhile(holdsWords);
}

/** Its person is gone: asked whether to leave what they have typed, the next one could stay in it. */
export function stopAsking(): void {
  isNobodys = true;
}

/** Until the function that it answers is called. */
export function askWhile(holdsWords: () => boolean): () => void {
  const askFirst = (event: Event): void => {
    if (!isNobodys && holdsWords()) event.preventDefault();
  };
  window.addEventListener('beforeunload', askFirst);
  return () => window.removeEventListener('beforeunload', askFirst);
}

/** Calls `keep` when the page does go, until the function that it answers is called. What belonged to a person who is gone isn't kept. */
export function keepAtLeaving(keep: () => void): () => void {
  const leave = (): void => {
    if (!isNobodys) keep();
  };
  window.addEventListener('pagehide', leave);
  return () => window.removeEventListener('pagehide', leave);
}
