// One preview that changes its look: the new one fades in over the old once it is drawn.
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import { KitPreview, type KitPreviewProps } from './kit-preview.tsx';
import './kits.css';

/**
 * Layers are listed from the lowest to the topmost. One becomes ready when its preview reports
 * that it has loaded.
 */
export interface Layer {
  id: number;
  url: string;
  ready: boolean;
}

/**
 * Also how long the lower layers are kept after the one above them is drawn; removed sooner, they
 * would leave a gap under a half-faded layer.
 */
export const FADE_MS = 560;

/** The newest layer that is drawn stays below the new one. */
export function withLayer(layers: readonly Layer[], url: string, id: number): readonly Layer[] {
  // The same array, not a copy, so that React sees no change of state.
  if (layers.at(-1)?.url === url) return layers;
  return [...layers.filter(({ ready }) => ready).slice(-1), { id, url, ready: false }];
}

export function KitCrossfade(props: Omit<KitPreviewProps, 'onLoad'>): ReactNode {
  const { url } = props;
  const [layers, setLayers] = useState<readonly Layer[]>(() => [{ id: 0, url, ready: false }]);
  const lastId = useRef(0);
  const timers = useRef(new Set<ReturnType<typeof setTimeout>>());
  useEffect(() => {
    setLayers((now) => {
      // The effect also runs on mounting, when the first layer already has this url; no id is used
      // up then.
      if (now.at(-1)?.url === url) return now;
      lastId.current++;
      return withLayer(now, url, lastId.current);
    });
  }, [url]);
  useEffect(() => {
    // The set is changed but never replaced, so timers added later are cleared here too.
    const waiting = timers.current;
    return () => {
      for (const timer of waiting) clearTimeout(timer);
    };
  }, []);
  const drawn = useCallback((id: number) => {
    setLayers((now) => now.map((layer) => (layer.id === id ? { ...layer, ready: true } : layer)));
    const timer = setTimeout(() => {
      timers.current.delete(timer);
      setLayers((now) => {
        const at = now.findIndex((layer) => layer.id === id);
        // The layer may be gone by now (-1) or already be the lowest (0). Otherwise all below it
        // go, and newer ones above it stay.
        return at > 0 ? now.slice(at) : now;
      });
    }, FADE_MS);
    timers.current.add(timer);
  }, []);
  // The lowest layer doesn't count: the first drawing is not a change of look.
  const isApplying = layers.slice(1).some(({ ready }) => !ready);
  return (
    <span className="kd-fade" data-applying={isApplying ? '1' : '0'}>
      {layers.map(({ id, url: address, ready }) => (
        <span key={id} className="kd-layer" data-ready={ready ? '1' : '0'}>
          <KitPreview {...props} url={address} onLoad={() => drawn(id)} />
        </span>
      ))}
      {isApplying && <span className="kd-applying" aria-hidden="true" />}
    </span>
  );
}
