/** Reads each record once: records are never changed in place. */
export function remembered<Record extends object, Read>(
  read: (record: Record) => Read,
): (record: Record) => Read {
  const known = new WeakMap<Record, { read: Read }>();
  return (record) => {
    let kept = known.get(record);
    if (!kept) known.set(record, (kept = { read: read(record) }));
    return kept.read;
  };
}
