// The way from the windows to the AI on this computer. Only windows that the program trusts have it, and what a window has
// asked ends with its page.
import { deviceAiLog } from '#shared/device-ai/device-log.ts';
import type { DeviceRequestOptions } from '#shared/device-ai/device-states.ts';
import type { Contents, DesktopHost, Sender } from '../../platform/host.ts';
import { type DeviceRegistry, deviceAiService } from './registry.ts';
import { getDeviceStatus, onDeviceStatus } from './status-holder.ts';

export interface DeviceAiChannel {
  /** Settles when a window wants to know how the AI is: then its first screen stands. */
  asked: Promise<void>;
  trust(contents: Contents): void;
}

export function registerDeviceAiIPC(
  host: Pick<DesktopHost, 'handle'>,
  registry: DeviceRegistry = deviceAiService,
): DeviceAiChannel {
  const trusted = new Map<number, Contents>();
  const asked = Promise.withResolvers<void>();

  function ownerOf({ contents, topFrame }: Sender): number {
    if (topFrame && contents.isAlive() && trusted.get(contents.id) === contents) return contents.id;
    deviceAiLog.warn('sender-denied', { sender: contents.id });
    throw new Error('Device IPC sender denied');
  }

  host.handle('ai-device:request', (from, path, body, options) => {
    const owner = ownerOf(from);
    const { contents } = from;
    // What comes from a page is looked at by the registry.
    return registry.request(
      owner,
      path as string,
      body,
      options as DeviceRequestOptions,
      (requestId, chunk) => {
        if (!contents.isAlive()) return;
        try {
          contents.send('ai-device:chunk', requestId, chunk);
        } catch {
          deviceAiLog.warn('chunk-delivery-failed', { request: requestId.slice(0, 8) });
          registry.disconnect(owner);
        }
      },
    );
  });
  host.handle('ai-device:abort', (from, requestId) => registry.abort(ownerOf(from), String(requestId)));
  host.handle('ai-device:status', (from) => {
    ownerOf(from);
    asked.resolve();
    return getDeviceStatus();
  });
  onDeviceStatus((status) => {
    for (const [window, contents] of trusted) {
      try {
        if (contents.isAlive()) contents.send('ai-device:status-changed', status);
      } catch {
        deviceAiLog.warn('status-event-failed', { window });
      }
    }
  });

  return {
    asked: asked.promise,
    trust(contents) {
      const { id } = contents;
      if (trusted.get(id) === contents) return;
      trusted.set(id, contents);
      const disconnect = () => registry.disconnect(id);
      contents.on('gone', () => {
        if (trusted.get(id) === contents) trusted.delete(id);
        disconnect();
      });
      contents.on('crashed', disconnect);
      contents.on('left', disconnect);
    },
  };
}
