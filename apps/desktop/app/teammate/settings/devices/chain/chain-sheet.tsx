// The person's devices as their signed log has them: joining them, adding one, taking one out.
import { type ReactNode, useCallback, useState } from 'react';
import type { ChainDeviceRow, ChainShown, ChainUi } from '#shared/teammate/chain/chain-ui.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { Switch } from '../../../../core/kit/controls/switch.tsx';
import { useTranslation } from '../../../../core/words/provider.tsx';
import type { Translate } from '../../../../core/words/translate.ts';
import { useFreshSignIn } from '../../account/sign-in-again/fresh-sign-in.tsx';
import { Sheet } from '../../sheets/sheet.tsx';
import { Waiting } from '../confirm-sign-out.tsx';
import { DeviceGlyph, glyphOf } from '../device-words.tsx';
import { AddDevicePanel } from './add-device-panel.tsx';
import '../../../../core/kit/rows/rows.css';
import '../devices.css';
import { JoinSteps } from './join-steps.tsx';
import { joinedName } from './joined-name.ts';
import { Lately } from './lately.tsx';
import { RemovalQuestion } from './removal-question.tsx';
import { type ChainSheet, isMember, useChainSheet } from './use-chain-sheet.ts';

export interface MyDevicesSheetProps {
  chain: ChainUi;
  /** This browser searches folders of its own. */
  here: boolean;
  /** The device that is to go. */
  removeId?: string | null;
  /** A device is to be added, or this one joins the others. */
  adding?: boolean;
  onClose(): void;
  onJoined?(): void;
}

export function MyDevicesSheet(props: MyDevicesSheetProps): ReactNode {
  const { chain, here, removeId = null, adding = false, onClose, onJoined } = props;
  const { t } = useTranslation();
  const nameOf = useCallback((device: Parameters<typeof joinedName>[1]) => joinedName(t, device), [t]);
  const again = useFreshSignIn();
  const sheet = useChainSheet({ chain, removeId, again: again.run, t, nameOf, ...(onJoined && { onJoined }) });
  const [isAdding, setAdding] = useState(adding);
  const { shown, note, removal } = sheet;
  const parts = { t, chain, sheet };
  /** Whoever came for this one alone is back where they were. */
  const cancelRemoval = (): void => (removal?.id === removeId ? onClose() : sheet.setRemoval(null));
  const body = (): ReactNode => {
    if (removal)
      return <RemovalQuestion {...parts} removal={removal} nameOf={nameOf} onCancel={cancelRemoval} />;
    if (shown === 'unread') return <Unread {...parts} />;
    if (!shown) return <Waiting />;
    if (!isMember(shown)) {
      return <JoinSteps {...parts} status={shown.status} checkAgain={shown.checkAgain} here={here} />;
    }
    if (removeId && !note) return <Waiting />;
    if (isAdding && chain.vouch) {
      const added = (label: string): void => {
        sheet.setNote(t('teammate.mydev.added', { name: label }));
        setAdding(false);
        void sheet.load();
        onJoined?.();
      };
      return <AddDevicePanel chain={chain} onAdded={added} />;
    }
    const add = (): void => {
      sheet.setNote('');
      setAdding(true);
    };
    return <Members {...parts} shown={shown} onAdd={chain.vouch && add} />;
  };
  return (
    <Sheet title={t('teammate.mydev.title')} onClose={onClose} testId="my-devices">
      <p className="td-note" role="status">
        {note}
      </p>
      {body()}
      {again.sheet}
    </Sheet>
  );
}

interface PartProps {
  t: Translate;
  chain: ChainUi;
  sheet: ChainSheet;
}

function Unread({ t, sheet }: PartProps): ReactNode {
  return (
    <div className="td-confirm">
      <p>{t('teammate.mydev.unread')}</p>
      <div className="qd-foot">
        <Button look="outline" onClick={() => void sheet.load()}>
          {t('teammate.mydev.again')}
        </Button>
      </div>
    </div>
  );
}

function Members(props: PartProps & { shown: ChainShown; onAdd: (() => void) | undefined }): ReactNode {
  const { t, chain, sheet, shown, onAdd } = props;
  return (
    <div className="td-confirm">
      {sheet.join?.step === 'joined' && <p className="ds-good">{t('teammate.mydev.joined')}</p>}
      {shown.reset && (
        <div className="td-warning" role="alert">
          <p>
            {t('teammate.mydev.reset', { name: shown.reset.fromDeviceName ?? t('teammate.mydev.is.device') })}
          </p>
          {chain.rejectReset && (
            <Button look="danger" onClick={() => void sheet.rejectReset()}>
              {t('teammate.mydev.notMe')}
            </Button>
          )}
        </div>
      )}
      <p>{t('teammate.mydev.lede')}</p>
      <div className="ds-rows">
        {shown.devices.map((device) => (
          <Member key={device.deviceId} {...props} device={device} />
        ))}
      </div>
      {onAdd && (
        <div className="qd-foot">
          <Button look="primary" testId="my-devices-add" onClick={onAdd}>
            {t('teammate.adddev.door')}
          </Button>
        </div>
      )}
      <Lately chain={chain} devices={shown.devices} />
    </div>
  );
}

function Member({ t, chain, sheet, device }: PartProps & { device: ChainDeviceRow }): ReactNode {
  const { deviceId, isThis, canRemove, reach } = device;
  const name = joinedName(t, device);
  return (
    <div className="ds-row td-row">
      <DeviceGlyph of={glyphOf(device)} />
      <div className="ds-row-text">
        <strong>
          <bdi>{name}</bdi>
          {isThis && <span className="td-tag">{t('teammateStandalone.devices.thisOne')}</span>}
        </strong>
        {reach !== undefined && <small>{t('teammate.mydev.tabReach')}</small>}
      </div>
      {reach !== undefined && chain.setTabReach && (
        <Switch
          isOn={reach}
          label={`${name}: ${t('teammate.mydev.tabReach')}`}
          disabled={sheet.reachId !== null}
          testId="tab-reach"
          onChange={(whole) => void sheet.setReach(deviceId, whole)}
        />
      )}
      {canRemove && (
        <Button
          aria-label={t('teammate.mydev.removeTitle', { name })}
          onClick={() => void sheet.askToRemove(deviceId)}
        >
          {t('teammate.mydev.remove')}
        </Button>
      )}
    </div>
  );
}
