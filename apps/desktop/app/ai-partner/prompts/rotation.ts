// Shows one example after the other, as long as the field is empty and somebody can see it.
import { useEffect, useState } from 'react';

const EACH_MS = 4500;

export function useRotatingPlaceholderState(
  examples: readonly string[],
  isHeld: boolean,
): { text: string; currentTarget: string } {
  const [at, setAt] = useState(0);
  const isStill = isHeld || examples.length < 2;
  useEffect(() => {
    if (isStill) return;
    const timer = setInterval(() => document.hidden || setAt((now) => now + 1), EACH_MS);
    return () => clearInterval(timer);
  }, [isStill]);
  const text = examples[at % Math.max(1, examples.length)] ?? '';
  return { text, currentTarget: text };
}
