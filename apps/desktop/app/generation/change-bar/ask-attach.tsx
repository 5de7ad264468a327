// Materials for the request in the bar: files and links that Vyr reads before it changes the page. They are held for the
// request, and uploaded with it.
import { Link } from 'lucide-react';
import { type ReactNode, useSyncExternalStore } from 'react';

/** What the bar's control needs of whoever keeps materials. */
export interface MaterialsHost {
  /** Draws the compact control: only what is selected is shown, as chips. */
  Bar(props: { mode: 'hold'; className: string; onPickStart?(): void }): ReactNode;
  heldCount(): number;
  subscribe(hear: () => void): () => void;
}

let host: MaterialsHost | null = null;

export function installMaterials(given: MaterialsHost | null): void {
  host = given;
}

/** Nothing where no materials can be given. */
export function AskAttach({ onPickStart }: { onPickStart?(): void }): ReactNode {
  return host && <host.Bar mode="hold" className="pcb-attach" onPickStart={onPickStart} />;
}

/** How many materials are held for the next request. */
export function useHeldCount(): number {
  const count = () => host?.heldCount() ?? 0;
  return useSyncExternalStore((hear) => host?.subscribe(hear) ?? (() => {}), count, count);
}

export function LinkGlyph(): ReactNode {
  return <Link size={18} aria-hidden="true" />;
}
