// Why a web build may not run in this program.
import type { ReleaseChannel, WebBuildManifest } from './manifest.ts';
import { signatureValid } from './release-signature.ts';

export interface BuildRules {
  channel: ReleaseChannel;
  /** The release key; without one no signed build runs. */
  publicKey: string | null;
  /** For development only: without a release key, builds without a signature run. */
  allowUnsigned: boolean;
  shellVersion: number;
  capabilities: readonly string[];
}

/** A reason for the log, or null when the build may run. `bytes` are those that were signed. */
export function refusalOf(
  rules: BuildRules,
  manifest: WebBuildManifest,
  bytes: Uint8Array,
  signature: string,
  lowestSequence: number,
): string | null {
  const { channel, sequence, requires } = manifest;
  if (channel !== rules.channel) return `channel ${channel}`;
  if (rules.publicKey) {
    if (!signature || !signatureValid(bytes, signature, rules.publicKey)) return 'signature';
  } else if (!rules.allowUnsigned) return 'no release key';
  else if (signature) return 'signed by an unknown key';
  if (sequence < lowestSequence) return `sequence ${sequence} below ${lowestSequence}`;
  if (requires.shell > rules.shellVersion)
    return `needs shell ${requires.shell} (this is ${rules.shellVersion})`;
  const missing = requires.capabilities.filter((name) => !rules.capabilities.includes(name));
  return missing.length > 0 ? `needs ${missing.slice(0, 3).join(', ')}` : null;
}
