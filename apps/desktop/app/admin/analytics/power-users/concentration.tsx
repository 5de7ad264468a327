// How much of everything is made by a few.
import type { ReactNode } from 'react';
import type { PowerUsers } from '#shared/service/admin/analytics/power-users.ts';
import { Card } from '../sheet/figures.tsx';

/**
 * The shares are per cents already and are written as they came. The line about the first user
 * needs at least one user; the other two are shown regardless, so an empty window still has its
 * shares of gens and tokens.
 */
export function ConcentrationCard(props: Pick<PowerUsers, 'concentration' | 'totals'>): ReactNode {
  const { gens, tokens } = props.concentration;
  return (
    <Card title="Usage concentration" wide index={1}>
      <p>
        Top 5 users = <b>{gens.top5}%</b> of gens · <b>{tokens.top5}%</b> of tokens
      </p>
      <p>
        Top 10% of users = <b>{gens.top10pct}%</b> of gens · <b>{tokens.top10pct}%</b> of tokens
      </p>
      {props.totals.users > 0 && (
        <p>
          #1 user alone = <b>{gens.top1}%</b> of gens
        </p>
      )}
    </Card>
  );
}
