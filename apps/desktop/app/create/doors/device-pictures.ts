// Whether this computer can draw pictures by itself now.
import { useEffect, useState } from 'react';
import type { DeviceAiStatus } from '#shared/device-ai/device-states.ts';
import { shellCapabilities } from '../../core/host/host.ts';
import { createLogger } from '../../core/log/logger.ts';
import { isPrivateAi, privateAiAvailable, subscribePrivateAi } from '../../core/private-mode/private-ai.ts';

const log = createLogger('device-pictures');

/**
 * True only while private AI is available and switched on and the engine last reported a picture
 * state other than "none". The engine part begins as false, so the answer stays false until a
 * first status comes.
 */
export function useDevicePictures(): boolean {
  const [isPrivate, setPrivate] = useState(() => privateAiAvailable() && isPrivateAi());
  const [hasEngine, setEngine] = useState(false);
  useEffect(() => subscribePrivateAi(() => setPrivate(privateAiAvailable() && isPrivateAi())), []);
  useEffect(() => {
    const bridge = shellCapabilities()?.aiDevice;
    if (!bridge) return;
    // A status may be answered after the screen is gone; this keeps it from setting state then.
    let isWanted = true;
    const read = ({ pictures }: DeviceAiStatus) =>
      isWanted && setEngine(Boolean(pictures) && pictures !== 'none');
    const end = bridge.onStatus(read);
    // Asked for only after listening has begun, so a change in between isn't missed.
    bridge.status().then(read, (error) => log.warn('device status failed', String(error).slice(0, 120)));
    return () => {
      isWanted = false;
      end();
    };
  }, []);
  return isPrivate && hasEngine;
}
