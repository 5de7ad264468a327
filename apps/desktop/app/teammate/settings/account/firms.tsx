// The firms that somebody without a team works with, as their client.
import type { ReactNode } from 'react';
import { Section } from '../../../core/kit/rows/rows.tsx';
import type { Connection } from '../../thread/connections/connections-client.ts';
import type { StepContext } from '../stack/step-context.ts';
import { IFirmSm } from '../you/glyphs.tsx';
import { SettingRow } from '../you/setting-row.tsx';

/** The clients of a team, and the firms whose client the person is. */
export function outsideOf(
  list: readonly Connection[],
  teamId: string | null,
): { clients: Connection[]; firms: Connection[] } {
  // Pending and expired clients stay in the list; a revoked one is gone.
  const isClient = ({ side, firm, status }: Connection) =>
    side === 'firm' && firm.workspaceId === teamId && status !== 'REVOKED';
  const isFirm = ({ side, status }: Connection) => side === 'client' && status === 'ACTIVE';
  // Filtered by status before doubles are dropped, so an inactive connection can't hide an active
  // one with the same id. Of ids `d`, `d`, the second has index 1 but is first found at 0, and is
  // left out.
  const firms = list.filter(isFirm);
  return {
    clients: list.filter(isClient),
    firms: firms.filter(({ id }, at) => firms.findIndex((one) => one.id === id) === at),
  };
}

export function FirmsInYou({ ctx: { t, conn, tm } }: { ctx: StepContext }): ReactNode {
  const hasTeam = tm.state.workspaces.some(({ kind }) => kind !== 'PERSONAL');
  // No team id is needed, as just the firms are used here. While connections aren't available the
  // list is empty and the section stays away.
  const { firms } = outsideOf(conn.available ? conn.list : [], null);
  if (hasTeam || firms.length === 0) return null;
  return (
    <Section title={t('teammateStandalone.you.firms')} testId="firms">
      {firms.map(({ id, firm, role }) => (
        <SettingRow
          key={id}
          face={<IFirmSm />}
          title={<bdi>{firm.name}</bdi>}
          sub={role && <bdi>{role}</bdi>}
        />
      ))}
    </Section>
  );
}
