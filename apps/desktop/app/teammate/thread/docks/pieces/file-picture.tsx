// What is on a picked picture, small. Any other file has a sign.
import { File as FileIcon } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';

export function FilePicture({ file }: { file: File }): ReactNode {
  const [address, setAddress] = useState<string | null>(null);
  useEffect(() => {
    if (!file.type.startsWith('image/')) return;
    const made = URL.createObjectURL(file);
    setAddress(made);
    return () => {
      setAddress(null);
      URL.revokeObjectURL(made);
    };
  }, [file]);
  if (!address) return <FileIcon size={18} aria-hidden="true" />;
  // Some kinds of pictures no browser draws.
  return <img src={address} alt="" draggable={false} onError={() => setAddress(null)} />;
}
