// The phone's program around this page.
import { type NativeShellInfo, nativeInfo } from '../../../core/phone/bridge.ts';

/** Null outside of one. */
export function shellInfo(view: Window & typeof globalThis = window): NativeShellInfo | null {
  try {
    const claimed = nativeInfo();
    // The bridge's own answer wins. Inside a frame it is final even when null, and only a top page
    // goes on to read `LXNative`.
    if (claimed || view.top !== view) return claimed;
    const { info } = Object((view as { LXNative?: unknown }).LXNative);
    const { protocol, shell, build, platform, caps } = Object(info);
    // Without `LXNative` or its `info` the platform is undefined, and the answer is null here.
    if (platform !== 'ios' && platform !== 'android') return null;
    return {
      protocol: typeof protocol === 'number' ? protocol : 0,
      shell: String(shell ?? '0.0.0'),
      build: String(build ?? ''),
      platform,
      caps: Array.isArray(caps) ? caps.map(String) : [],
    };
  } catch {
    return null;
  }
}
