// A piece of a screen's state that its address keeps: a reload, a link and Back lead to the same.
import { useCallback, useSyncExternalStore } from 'react';
import { addressQuery, editQuery, onAddressChange, pushAddress } from '../../core/address/address-bar.ts';

/** How a value stands in the query. Null takes it out; reading answers for what is missing, too. */
export interface UrlCodec<Value> {
  read(text: string | null): Value;
  write(value: Value): string | null;
}

export interface UrlStateOptions {
  /** Back leads to the value before. */
  push?: boolean;
}

export function useUrlState<Value extends string | number | null>(
  key: string,
  codec: UrlCodec<Value>,
  { push = false }: UrlStateOptions = {},
): [value: Value, set: (value: Value) => void] {
  const value = useSyncExternalStore(onAddressChange, () => codec.read(addressQuery().get(key)));
  const set = useCallback(
    (next: Value) => {
      const text = codec.write(next);
      const change = (params: URLSearchParams): boolean => {
        if (params.get(key) === text) return false;
        if (text === null) params.delete(key);
        else params.set(key, text);
        return true;
      };
      editQuery(change, undefined, push ? pushAddress : undefined);
    },
    [key, codec, push],
  );
  return [value, set];
}

/** One of the texts. The other one is read for everything else, and needs no place in the address. */
export function enumCodec<Value extends string>(values: readonly Value[], otherwise: Value): UrlCodec<Value> {
  return {
    read: (text) => values.find((value) => value === text) ?? otherwise,
    write: (value) => (value === otherwise ? null : value),
  };
}

/** An identifier; null for none. */
export const idCodec: UrlCodec<string | null> = { read: (text) => text?.trim() || null, write: (id) => id };

/** A whole number between two others, which count, too. The first one is read for everything else. */
export function intCodec(otherwise: number, least = 0, most = Number.MAX_SAFE_INTEGER): UrlCodec<number> {
  const fits = (value: number) => value >= least && value <= most;
  return {
    read: (text) => (text && /^-?\d+$/.test(text) && fits(Number(text)) ? Number(text) : otherwise),
    write: (value) => (value === otherwise ? null : String(value)),
  };
}
