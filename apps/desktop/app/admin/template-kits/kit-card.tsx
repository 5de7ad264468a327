/*
 * Draws one kit as a list item, with its preview, whether it is offered, its facts and where the
 * description departs from the order, while the caller supplies the buttons as children.
 */
import type { ReactNode } from 'react';
import { KIT_AXES, type TemplateKit } from '#shared/service/admin/template-kits.ts';
import { Pill } from '../kit/pieces.tsx';
import { AXIS_LABEL, FacetDrift } from './facets.tsx';
import { Facts, secondaryText } from './facts.tsx';
import { KitPreview } from './preview.tsx';

export interface KitCardProps {
  kit: TemplateKit;
  face: string;
  version: string | null;
  /** It has left the list. */
  isGone?: boolean;
  /** Its buttons. */
  children: ReactNode;
}

/**
 * A kit that is gone is still drawn but inert, so neither its buttons nor anything else in it can
 * be clicked or focused. The facts list the axes first and then whatever secondary holds, turned
 * into text.
 */
export function KitCard({ kit, face, version, isGone, children }: KitCardProps): ReactNode {
  const { slug, displayName, enabled, secondary } = kit;
  return (
    <li className="sat-kit" inert={isGone}>
      <KitPreview slug={slug} face={face} version={version} />
      <div className="sat-title">
        <strong>{displayName}</strong>
        <Pill tone={enabled ? 'good' : 'muted'}>{enabled ? 'Offered' : 'Not offered'}</Pill>
      </div>
      <Facts
        rows={[
          ...KIT_AXES.map((axis) => [AXIS_LABEL[axis], kit[axis]] as const),
          ...Object.entries(secondary).map(([name, value]) => [name, secondaryText(value)] as const),
        ]}
      />
      <FacetDrift kit={kit} />
      <div className="pst-buttons">{children}</div>
    </li>
  );
}
