// The tools that help staff to think about growth: a console that argues, and an ad agent. This file only joins them.
import { staff } from '../admin/staff-route.ts';
import type { Area, Routes } from '../serving/area.ts';

export async function growthArea(): Promise<Area> {
  const tables: Routes[] = [{ 'GET /kelvora/access': staff('admin', () => ({ isOpen: true })) }];
  return { routes: Object.assign({}, ...tables) };
}
