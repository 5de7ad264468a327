// Below the list of threads: inviting a client, and whether people can ask here now.
import { UserPlus } from 'lucide-react';
import type { ReactNode } from 'react';
import { isLocalContext } from '../../../core/host/host.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { TeammateState } from '../../model/model-state.ts';
import { YouPill } from '../rail/you-pill.tsx';
import { footerStatus, footerWords } from './footer-status.ts';

export interface RailFootProps {
  state: TeammateState;
  host: TeammateHost;
  /** Absent for whoever may connect nobody. */
  onConnect?: () => void;
  /** Opens the person's settings, where there are any. */
  onYou?: () => void;
}

/**
 * The status is told in one place only: inside the pill where `onYou` is given, otherwise as a
 * plain line.
 */
export function RailFoot({ state, host, onConnect, onYou }: RailFootProps): ReactNode {
  const { t } = useTranslation();
  // A key warning, or a device notice that still has to be confirmed, makes the pill warn.
  const { me, keyWarnings, deviceNotices } = state;
  // A hook, so it has to run before the early return below, even if the status isn't drawn in the
  // end.
  const status = useStatus(state, host);
  const { live, text, key } = status;
  // On this computer without a service, nobody asks.
  const hasStatus = !onYou && !isLocalContext();
  // Without this an empty frame would stand there, as in a local context with neither callback.
  if (!hasStatus && !onYou && !onConnect) return null;
  return (
    <div className="tt-side-foot">
      {onConnect && (
        <Button testId="teammate-connect-client" onClick={onConnect}>
          <UserPlus size={16} aria-hidden="true" />
          {t('teammate.conn.connect.title')}
        </Button>
      )}
      {onYou && (
        <YouPill
          me={me}
          status={status}
          t={t}
          onOpen={onYou}
          warn={keyWarnings.length > 0 || deviceNotices.some(({ needsConfirm }) => needsConfirm)}
          canShare={host.caps.shareFolders}
        />
      )}
      {hasStatus && (
        <p className="tt-status" data-live={live || undefined} data-status={key}>
          {text}
        </p>
      )}
    </div>
  );
}

/**
 * Brings the model's state into the few facts that footerStatus weighs. Two shared folders with a
 * connection give 'sharing', live, and the words of teammate.status.sharing. The platform matters
 * only for 'thisDevice', where an unknown device gets the words that aren't for a phone.
 */
function useStatus(state: TeammateState, host: TeammateHost) {
  const { t } = useTranslation();
  const { paused, folders, connected, people, device } = state;
  const { shareFolders } = host.caps;
  const { live, key } = footerStatus({ shareFolders, paused, folders: folders.length, connected, people });
  return { live, key, text: t(footerWords(key, device?.platform)) };
}
