// Data addresses carry a file's bytes in themselves: "data:image/png;base64,iVBORw0KGgo=".

export interface DataUrlParts {
  type: string;
  /** In base64. */
  payload: string;
}

/** Null for an address that holds no base64. */
export function splitBase64DataUrl(address: string): DataUrlParts | null {
  const comma = address.indexOf(',');
  const head = /^data:([^;,]*)((?:;[^;,]*)*);\s*base64\s*$/i.exec(address.slice(0, Math.max(0, comma)).trim());
  const payload = address.slice(comma + 1);
  return head && payload ? { type: head[1]!.trim(), payload } : null;
}

/** Null when the payload is no base64. */
export function bytesOfDataUrl(address: string): Uint8Array<ArrayBuffer> | null {
  const parts = splitBase64DataUrl(address);
  try {
    return parts && Uint8Array.from(atob(parts.payload.replace(/\s/g, '')), (char) => char.charCodeAt(0));
  } catch {
    return null;
  }
}
