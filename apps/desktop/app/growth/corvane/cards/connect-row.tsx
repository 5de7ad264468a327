// One network's account. Its owner chooses which one the agent works with.
import { type ReactNode, useRef, useState } from 'react';
import type { AdConnection, AdNetwork } from '#shared/service/growth/corvane.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useFocusStays } from '../../../core/kit/dialogs/focus-stays.ts';
import { apiErr } from '../../../core/service/api-err.ts';
import { useAction } from '../../../core/service/use-action.ts';
import { ago } from '../formats.ts';
import type { CorvaneHandlers } from '../session.ts';
import { NETWORK_NAMES } from './card.tsx';

export interface ConnectRowProps {
  network: AdNetwork;
  connection: AdConnection;
  handlers: CorvaneHandlers;
  isOwner: boolean;
}

export function ConnectRow({ network, connection, handlers, isOwner }: ConnectRowProps): ReactNode {
  const { status, accounts, accountId } = connection;
  const name = NETWORK_NAMES[network];
  const row = useRef<HTMLDivElement>(null);
  // A pressed button can vanish together with the list. The row has tabIndex -1, so a script can
  // put the focus on it.
  useFocusStays(row);
  // Matters only once the network is connected: before that, the list is open whenever the owner
  // has accounts to choose from.
  const [isChanging, setChanging] = useState(false);
  // One action serves all buttons of the row, so during a choice each of them is busy, and a
  // failure is told once below. The list closes only when run gives something truthy.
  const choose = useAction('corvane-account', (id: string) => handlers.onChoose(network, id), apiErr);
  const isConnected = status === 'connected';
  const canChoose = isOwner && accounts.length > 0;
  // With status 'choose' and two accounts the owner sees the list at once; with 'connected' only
  // after pressing Change. With a single account there is no Change once it is connected.
  const isChoosing = canChoose && (isChanging || !isConnected);
  return (
    <div ref={row} className="cv-account" tabIndex={-1}>
      <p>
        <strong>{name}</strong>
        <span dir="auto">{statusWords(connection)}</span>
      </p>
      {isConnected && canChoose && accounts.length > 1 && (
        <Button
          look="outline"
          aria-label={`Change the ${name} account`}
          aria-expanded={isChanging}
          onClick={() => setChanging(!isChanging)}
        >
          Change
        </Button>
      )}
      {isChoosing && (
        <div className="cv-accounts" role="group" aria-label={`${name} accounts`}>
          {accounts.map(({ id, name: account }) => (
            <Button
              key={id}
              look="outline"
              aria-pressed={id === accountId}
              busy={choose.isBusy}
              onClick={async () => (await choose.run(id)) && setChanging(false)}
            >
              {account}
            </Button>
          ))}
        </div>
      )}
      {choose.failure && <p role="alert">{choose.failure}</p>}
    </div>
  );
}

/**
 * An accountId that isn't among the accounts, or has none to match, falls back to 'Connected':
 * without a sync that reads 'Connected, not read yet'.
 */
function statusWords({ status, accounts, accountId, syncedAt }: AdConnection): string {
  if (status === 'none') return 'Not connected';
  if (status === 'choose') return 'No account chosen yet';
  const chosen = accounts.find(({ id }) => id === accountId)?.name ?? 'Connected';
  return syncedAt ? `${chosen}, read ${ago(syncedAt)}` : `${chosen}, not read yet`;
}
