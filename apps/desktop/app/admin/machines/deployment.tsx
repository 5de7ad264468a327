// What is deployed, and how it runs. From here the server is restarted.
import type { ReactNode } from 'react';
import type { Deployment, ServiceCheck } from '#shared/service/admin/machines.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { LiveHead } from '../kit/live-head.tsx';
import { Panel } from '../kit/pieces.tsx';
import { toned } from '../kit/tones.ts';
import { usePolledFetch } from '../requests/polled-fetch.ts';
import '../../core/staff/staff.css';
import { fmtTime, fmtUptime } from './machine-words.ts';
import './machines.css';
import { useRestart } from './restart.ts';

/**
 * Polls the deployment endpoint every 15 seconds and draws the answer as a list of services and
 * two tables, with a restart button in the head. The restart hook is handed the poll's own
 * refresh, so the facts are read anew once the server is back. Data that has been read stays on
 * screen, also beside a restart error; the skeleton stands in while a load has nothing to show
 * yet. The two row components take plain props and fetch nothing.
 */
const AGAIN_MS = 15_000;

export function SysAdminDeployment(): ReactNode {
  const live = usePolledFetch<Deployment>('/api/v1/sys-admin/deployment', AGAIN_MS);
  const { restart, isRestarting, error } = useRestart(live.refresh);
  return (
    <div className="pst-section">
      <LiveHead title="Deployment" live={live}>
        <Button look="danger" busy={isRestarting} onClick={() => void restart()}>
          {isRestarting ? 'Restarting…' : 'Restart the server'}
        </Button>
      </LiveHead>
      {error && (
        <p className="sam-error" role="alert">
          {error}
        </p>
      )}
      {live.data ? <Facts {...live.data} /> : live.loading && <Skeleton h={320} r={10} />}
    </div>
  );
}

/**
 * Each service is split: its name, which is also the list key and so must be unique, its subtitle,
 * and all its remaining fields together as `check`.
 */
function Facts(data: Deployment): ReactNode {
  return (
    <>
      <Panel title="Services">
        <ul className="sam-services" aria-label="Services">
          {data.services.map(({ name, subtitle, ...check }) => (
            <ServiceRow key={name} name={name} subtitle={subtitle} check={check} />
          ))}
        </ul>
      </Panel>
      <Panel title="Version">
        <table className="sam-rows">
          <tbody>
            <Row label="Version">{data.version}</Row>
            <Row label="Deployed">{fmtTime(data.deployedAt)}</Row>
            <Row label="Environment">{data.environment}</Row>
            <Row label="Region">{data.region}</Row>
          </tbody>
        </table>
      </Panel>
      <Panel title="Process">
        <table className="sam-rows">
          <tbody>
            <Row label="Started">{fmtTime(data.startedAt)}</Row>
            <Row label="Uptime">{fmtUptime(data.uptimeMs)}</Row>
            <Row label="Node.js">{data.node}</Row>
          </tbody>
        </table>
      </Panel>
    </>
  );
}

export function Row({ label, children }: { label: string; children: ReactNode }): ReactNode {
  return (
    <tr>
      <th scope="row">{label}</th>
      <td>{children}</td>
    </tr>
  );
}

export interface ServiceRowProps {
  name: string;
  subtitle?: string;
  check: Pick<ServiceCheck, 'ok' | 'latencyMs' | 'error'>;
}

export function ServiceRow({ name, subtitle, check }: ServiceRowProps): ReactNode {
  // -1 stands for a latency that wasn't given. The test further down is therefore `>= 0`, so that
  // a check that took 0 ms still shows its time, and a missing one shows none. The error is drawn
  // whenever there is one, whatever `ok` says.
  const { ok, latencyMs = -1, error } = check;
  return (
    <li {...toned(ok ? 'good' : 'bad')}>
      <i aria-hidden="true" />
      <div>
        <strong>{name}</strong>
        {subtitle && <small>{subtitle}</small>}
      </div>
      <span>
        <b>{ok ? 'OK' : 'ERROR'}</b>
        {latencyMs >= 0 && <small> {latencyMs} ms</small>}
      </span>
      {error && <p>{error}</p>}
    </li>
  );
}
