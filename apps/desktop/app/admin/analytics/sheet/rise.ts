import { enter } from '../../../core/kit/skeletons/skeleton.tsx';

/** Spread into a part of a sheet: the parts come in one after the other, in the order of `index`. */
export const rise = (index: number, className = '') => enter(index, className);
