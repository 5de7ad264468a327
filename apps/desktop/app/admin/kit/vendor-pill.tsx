// Whose AI has answered, each vendor in a colour of its own.
import type { ReactNode } from 'react';
import './pieces.css';

const KNOWN = ['local', 'anthropic', 'openai', 'google', 'bedrock', 'elevenlabs'];

export function VendorPill({ vendor }: { vendor?: string | null }): ReactNode {
  if (!vendor) return <span className="sa-none">—</span>;
  return (
    <span className="sa-vendor" data-vendor={KNOWN.includes(vendor) ? vendor : undefined}>
      {vendor}
    </span>
  );
}
