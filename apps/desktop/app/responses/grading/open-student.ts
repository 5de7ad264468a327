// Whose card is open. The list that they were picked from waits behind it, and going back leads to their name in it.
import { useLayoutEffect, useRef, useState } from 'react';

export interface OpenStudent {
  /** The person's, for the roster's option `person`. */
  key: string;
  name: string;
}

export interface StudentDoor {
  student: OpenStudent | null;
  open(student: OpenStudent): void;
  back(): void;
}

export function useOpenStudent(): StudentDoor {
  const [student, setStudent] = useState<OpenStudent | null>(null);
  const name = useRef<Element | null>(null);
  useLayoutEffect(() => {
    if (student || !(name.current instanceof HTMLElement)) return;
    name.current.focus();
    name.current = null;
  }, [student]);
  return {
    student,
    open(next) {
      name.current = document.activeElement;
      setStudent(next);
    },
    back: () => setStudent(null),
  };
}
