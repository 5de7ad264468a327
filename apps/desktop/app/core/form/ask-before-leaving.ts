import { useEffect } from 'react';

let isNobodys = false;

/** While something was typed and not sent, the browser asks before it closes the page. */
export function useAskBeforeLeaving(isChanged: boolean): void {
  useEffect(() => {
    if (!isChanged) return;
    const askFirst = (event: Event): void => {
      if (!isNobodys) event.preventDefault();
    };
    window.addEventListener('beforeunload', askFirst);
    return () => window.removeEventListener('beforeunload', askFirst);
  }, [isChanged]);
}

/** Its person is gone: asked whether to leave what they have typed, the next one could stay in it. */
export function stopAsking(): void {
  isNobodys = true;
}
