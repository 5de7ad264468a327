/*
 * Shows the kits picked for comparison side by side, each with its facts, a preview and a button
 * that takes it out again; the choice itself belongs to the caller, which gets the slug back
 * through toggleCompare.
 */
import type { ReactNode } from 'react';
import type { TemplateKit } from '#shared/service/admin/template-kits.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { Panel } from '../kit/pieces.tsx';
import { secondaryText } from './facts.tsx';
import { KitPreview } from './preview.tsx';

export interface CompareKitsProps {
  /** Those that are to stand beside each other. One that isn't in the list has no place. */
  slugs: readonly string[];
  kits: readonly TemplateKit[];
  face: string;
  version: string | null;
  toggleCompare(slug: string): void;
}

export function CompareKits({ slugs, kits, face, version, toggleCompare }: CompareKitsProps): ReactNode {
  // Keeps the order of slugs, not that of kits. A slug without a kit becomes an empty array, which
  // flatMap drops: of a, x and b with x unknown, a and b remain.
  const compared = slugs.flatMap((slug) => kits.find((kit) => kit.slug === slug) ?? []);
  // Without this an empty panel would stand there.
  if (compared.length === 0) return null;
  return (
    <Panel title="Side by side">
      <ul className="sat-compare">
        {compared.map(({ slug, displayName, register, audience, secondary }) => (
          <li key={slug}>
            <div className="sat-title">
              <strong>{displayName}</strong>
              <Button aria-label={`remove ${displayName}`} onClick={() => toggleCompare(slug)}>
                remove
              </Button>
            </div>
            <small>{`${register} · ${audience} · ${secondaryText(secondary.spine)}`}</small>
            <KitPreview slug={slug} face={face} version={version} />
          </li>
        ))}
      </ul>
    </Panel>
  );
}
