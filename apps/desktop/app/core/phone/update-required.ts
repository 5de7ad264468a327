// Asks the person to update the phone program, because the service no longer works with this one.
import { nativeCall } from './bridge.ts';

/** Without a store address there is nothing to press. Nothing removes the notice again. */
export async function showUpdateRequired(storeUrl: string | null): Promise<void> {
  const [{ placeNotice }, { NativeUpdateRequired }] = await Promise.all([
    import('./notices/notice-place.ts'),
    import('./notices/native-update-required.tsx'),
  ]);
  const onUpdate = storeUrl ? () => openStore(storeUrl) : null;
  placeNotice('lx-native-update', NativeUpdateRequired).draw({ onUpdate });
}

function openStore(url: string): void {
  nativeCall('openExternal', { url }).catch(() => location.assign(url));
}
