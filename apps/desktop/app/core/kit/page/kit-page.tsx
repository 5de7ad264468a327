// Every piece of the kit in every state, side by side. Shown at /__kit while working on the program.
import type { ReactNode } from 'react';

export function KitPage(): ReactNode {
  return <p>kit</p>;
}
