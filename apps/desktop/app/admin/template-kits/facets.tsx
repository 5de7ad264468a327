// What kits are like: the values to choose from, and where a kit turned out otherwise than it was ordered.
import { Fragment, type ReactNode } from 'react';
import {
  KIT_AXES,
  type KitAxis,
  type KitFacetCounts,
  type TemplateKit,
} from '#shared/service/admin/template-kits.ts';
import { Chip } from '../../core/kit/controls/chip.tsx';
import type { KitFilter } from './kit-requests.ts';

/**
 * The Record over KitAxis makes the type check fail when an axis is added without a label.
 */
export const AXIS_LABEL: Readonly<Record<KitAxis, string>> = {
  register: 'register',
  audience: 'audience',
  density: 'density',
  artDirection: 'art direction',
};

export interface FacetChipsProps {
  axes: KitFacetCounts['axes'];
  chosen: KitFilter['chosen'];
  toggle(axis: KitAxis, value: string): void;
}

/**
 * An axis without values gets no group. Each chip passes its axis and value to toggle; the chosen
 * values stay with the caller, and at most one chip of an axis is marked.
 */
export function FacetChips({ axes, chosen, toggle }: FacetChipsProps): ReactNode {
  return (
    <div className="sat-axes">
      {KIT_AXES.filter((axis) => axes[axis]?.length).map((axis) => (
        <div key={axis} role="group" aria-label={AXIS_LABEL[axis]}>
          <span>{AXIS_LABEL[axis]}</span>
          {axes[axis]!.map(({ value, count }) => (
            <Chip key={value} small isChosen={chosen[axis] === value} onClick={() => toggle(axis, value)}>
              {value} <small>{count}</small>
            </Chip>
          ))}
        </div>
      ))}
    </div>
  );
}

/**
 * Sets what was ordered, struck through, beside what the kit was described as. Shows nothing when
 * they agree.
 */
export function FacetDrift({ kit }: { kit: TemplateKit }): ReactNode {
  // An axis that has no described value is left out, since nothing is known to differ. Ordered
  // "calm" and described "loud" is listed; ordered "calm" and not described isn't.
  const drifting = KIT_AXES.filter((axis) => kit.facets[axis] && kit.facets[axis] !== kit[axis]);
  if (drifting.length === 0) return null;
  return (
    <section className="sat-drift">
      <h3>Describer disagreed with the brief</h3>
      <dl className="sat-facts">
        {drifting.map((axis) => (
          <Fragment key={axis}>
            <dt>{AXIS_LABEL[axis]}</dt>
            <dd>
              <s>{kit[axis]}</s> → <b>{kit.facets[axis]}</b>
            </dd>
          </Fragment>
        ))}
      </dl>
      <p>Ranking uses the described values, not the brief.</p>
    </section>
  );
}
