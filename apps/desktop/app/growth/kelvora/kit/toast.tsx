// A line that says what has just been done.
import { type ReactNode, useCallback, useEffect, useState } from 'react';
import './surfaces.css';

export function Toast({ message }: { message: string | null }): ReactNode {
  return (
    <p className="kl-light-toast" role="status" aria-live="polite" data-shown={message ? '' : undefined}>
      {message && (
        <>
          <i aria-hidden="true">✓</i>
          {message}
        </>
      )}
    </p>
  );
}

const SHOWN_MS = 4000;

/** The message for `Toast`, and how to say one. It goes by itself; the next one takes its place. */
export function useToast(): { message: string | null; tell(message: string): void } {
  const [said, setSaid] = useState<{ message: string } | null>(null);
  useEffect(() => {
    if (!said) return;
    const timer = setTimeout(() => setSaid(null), SHOWN_MS);
    return () => clearTimeout(timer);
  }, [said]);
  return { message: said?.message ?? null, tell: useCallback((message) => setSaid({ message }), []) };
}
