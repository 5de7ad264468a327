// Private Mode: the person works in the workspace on this computer, and nothing they ask of Vyr leaves it. Turning it on
// enters that workspace, turning it off leaves it.
import { isLocalContext, localWorkspaceBridge, shellCapabilities } from '../host/host.ts';
import { explainPrivateModeRefusal } from './refusals.ts';
import { openPrivateSetup } from './setup-request.ts';

export function isPrivateModeOn(): boolean {
  return isLocalContext();
}

/** False in a browser and on a phone. */
export function privateModeAvailable(): boolean {
  return localWorkspaceBridge() !== null;
}

/**
 * The first time, the person is shown what Private Mode is, and may still decide against it. `shareId`: they come for the
 * private copy of this share.
 */
export async function setPrivateModeOn(isOn: boolean, shareId?: string): Promise<void> {
  const bridge = localWorkspaceBridge();
  if (!bridge || isOn === isPrivateModeOn()) return;
  if (!isOn) {
    await bridge.exit(null);
    return;
  }
  const setup = await import('./setup-state.ts');
  if (setup.privateSetupAvailable()) {
    const isNeeded = setup.privateSetupNeeded(await setup.readPrivateSetup());
    if ((isNeeded || !setup.privateIntroSeen()) && !(await openPrivateSetup('first'))) return;
  }
  explainPrivateModeRefusal(await bridge.enter(shareId));
}

/** Asks whether the text model of this computer takes requests now. */
export async function refreshDeviceModelReady(): Promise<boolean> {
  const status = await shellCapabilities()
    ?.aiDevice?.status()
    .catch(() => null);
  return status?.ready ?? false;
}

/** Hears each change of that, until the function that it gives is called. */
export function subscribeDeviceModelReady(hear: (isReady: boolean) => void): () => void {
  let last: boolean | undefined;
  const end = shellCapabilities()?.aiDevice?.onStatus(({ ready }) => {
    if (ready !== last) hear(ready);
    last = ready;
  });
  return end ?? (() => {});
}
