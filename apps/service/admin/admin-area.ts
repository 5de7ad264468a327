// The staff's own side of the service. This file only joins its tables; each of their routes is made by `staff`.
import type { Area, Routes, World } from '../serving/area.ts';

export function adminArea(_world: World): Area {
  const tables: Routes[] = [];
  return { routes: Object.assign({}, ...tables) };
}
