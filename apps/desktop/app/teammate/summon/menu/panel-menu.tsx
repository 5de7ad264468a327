// What the menu of the found files does in the panel.
import type { ReactNode } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { ShareBridge } from '#shared/shell/summon-bridge.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { openFailureWords } from '../answers/open-failure.ts';
import type { PanelState } from '../panel/use-panel.ts';
import { isMyself } from '../people/destination.ts';
import type { ResultAct } from './menu-items.ts';
import { ResultMenu } from './result-menu.tsx';

export interface PanelMenuProps {
  t: Translate;
  host: TeammateHost;
  panel: PanelState;
  share: ShareBridge | undefined;
  onClose(): void;
}

const log = createLogger('summon');

export function PanelMenu({ t, host: { mine }, panel, share, onClose }: PanelMenuProps): ReactNode {
  const { files, layers, setLayers, summon } = panel;
  const place = layers.menu;
  const first = place?.refs[0];
  // The `!` marks in `run` on `mine`, `place` and `first` lean on this return.
  if (!mine || !place || first === undefined) return null;
  const { appsFor } = mine;
  // Follows the order of the list and holds just the files still in it, whereas `place.refs` is
  // the choice as the menu was opened.
  const rows = files.filter(({ ref }) => place.refs.includes(ref));
  // A row is offered when what it calls is there: "open with" needs both the list of programs and
  // the opener. Sending to oneself asks the panel, sending to anyone else needs the host's `send`.
  const caps = {
    openWith: Boolean(appsFor && mine.openWith),
    copy: Boolean(share?.copy),
    send: isMyself(summon.dest) ? panel.canSend : Boolean(mine.send),
  };
  return (
    <ResultMenu
      t={t}
      place={place}
      caps={caps}
      apps={appsFor && (() => appsFor(first))}
      pin={
        panel.finds.canPin
          ? { isOn: panel.finds.isPinned(first), toggle: () => void panel.finds.togglePin(first) }
          : undefined
      }
      onPlace={panel.placing.place && ((op) => panel.placing.place!(op, place.refs))}
      onPick={(act, appId) => void run(act, appId)}
      onClose={() => setLayers({ ...layers, menu: null })}
    />
  );

  // A failure in any branch ends in the `catch` as a toast, so the caller can drop the promise
  // with `void`. `appId` matters to `openWith` alone.
  async function run(act: ResultAct, appId = ''): Promise<void> {
    try {
      if (act === 'open') await panel.open(...place!.refs);
      // The system shows a window for each folder.
      else if (act === 'reveal') for (const { ref } of onePerFolder(rows)) await panel.reveal(ref);
      else if (act === 'quickLook') setLayers({ ...layers, menu: null, preview: true });
      else if (act === 'sendTo' && isMyself(summon.dest)) setLayers({ ...layers, menu: null, sendFor: first! });
      else if (act === 'sendTo') await panel.direct.send(rows[0]!, summon.dest);
      else if (act === 'copy') {
        const isCopied = await share!.copy!(place!.refs);
        // Told as an act after the bridge has confirmed it; a refused copy gives just the toast.
        if (isCopied) panel.acts.acts('copy', place!.refs);
        showToast(t(isCopied ? 'teammate.w3.summon.copied' : 'teammate.w3.summon.notCopied'));
      } else {
        await mine!.openWith!(first!, appId);
        // The panel closes once the program has been asked without an error; after a failure it
        // stays open.
        onClose();
      }
    } catch (error) {
      log.warn('[summon] not done', { act, err: errCode(error) });
      // A failed copy brings its own words along; the other acts pass none.
      const otherwise = act === 'copy' ? t('teammate.w3.summon.notCopied') : undefined;
      showToast(openFailureWords(error, t, rows[0]?.name, otherwise), { kind: 'error' });
    }
  }
}

function onePerFolder<Row extends { folder?: string }>(rows: readonly Row[]): Row[] {
  // A `Map` keeps the first position of a key but its last value: rows a, b, c in folders X, Y, X
  // give c, b.
  return [...new Map(rows.map((row) => [row.folder, row])).values()];
}
