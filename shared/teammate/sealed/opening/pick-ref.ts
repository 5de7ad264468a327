// By which a row of an offer is chosen: the ref that its computer gave it. Where several computers have answered, the
// computer stands before it.

export function pickRef(agentDeviceId: string, ref: string, ofSeveral: boolean): string {
  // A ref with a colon would otherwise name another computer.
  return ofSeveral || ref.includes(':') ? `${agentDeviceId}:${ref}` : ref;
}

/** Without a device, the file lies on the computer whose offer it is. */
export function splitPickRef(key: string): { agentDeviceId?: string; ref: string } {
  const colon = key.indexOf(':');
  return colon < 0 ? { ref: key } : { agentDeviceId: key.slice(0, colon), ref: key.slice(colon + 1) };
}
