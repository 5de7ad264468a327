// The door to adding a device, wherever one is missed.
import { Plus } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { ChainUi } from '#shared/teammate/chain/chain-ui.ts';
import { lazyNamed } from '../../../../core/host/lazy-named.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { DeviceGlyph } from '../device-words.tsx';

const MyDevicesSheet = lazyNamed(() => import('./chain-sheet.tsx'), 'MyDevicesSheet');

/** Nothing on a device that can't add others. */
export function AddDeviceDoor({ chain, onAdded }: { chain: ChainUi | null; onAdded(): void }): ReactNode {
  const { t } = useTranslation();
  const [isOpen, setOpen] = useState(false);
  if (!chain?.vouch?.showQr) return null;
  return (
    <>
      <Button className="td-door" aria-haspopup="dialog" testId="add-device-door" onClick={() => setOpen(true)}>
        <DeviceGlyph of="phone" />
        <Plus size={14} aria-hidden="true" />
        {t('teammate.adddev.door')}
      </Button>
      {isOpen && (
        <MyDevicesSheet chain={chain} here={false} adding onClose={() => setOpen(false)} onJoined={onAdded} />
      )}
    </>
  );
}
