// One of a few providers to choose from, with whether it is ready.
import type { ReactNode } from 'react';

export interface ProviderTileProps {
  name: string;
  connectedLabel: string;
  notConnectedLabel: string;
  active: boolean;
  connected: boolean;
  testId?: string;
  onClick(): void;
}

export function ProviderTile(props: ProviderTileProps): ReactNode {
  const { name, connected, active, testId, onClick } = props;
  return (
    <button type="button" className="bk-tile" aria-pressed={active} data-testid={testId} onClick={onClick}>
      <strong>{name}</strong>
      <small>{connected ? props.connectedLabel : props.notConnectedLabel}</small>
    </button>
  );
}
