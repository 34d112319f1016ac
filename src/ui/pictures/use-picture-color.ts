/*
 * Finds a picture's colour in idle time and keeps it together with its address, so a result for an
 * earlier picture is never shown for the present one.
 */
import { useEffect, useState } from 'react';
import { whenIdle } from '../../base/give-way';
import { inBackground } from '../../base/in-background';
import { ColorExtractor, GREY } from './color-extractor';
import { cssColor, underWhiteText } from './dominant-color';

/** The colour of a picture, dark enough for white signs; the usual one until it is known. */
export function usePictureColor(url: string, usual: string): string {
  const [found, setFound] = useState({ url: '', color: usual });
  useEffect(() => {
    if (!/^http/i.test(url)) return;
    let isWanted = true;
    const find = async () => {
      await whenIdle();
      // The view may have gone during the wait; GREY then skips the work and is not stored.
      const color = isWanted ? await ColorExtractor.extractDominantColor(url) : GREY;
      if (isWanted && color !== GREY) setFound({ url, color: cssColor(underWhiteText(color)) });
    };
    inBackground(find());
    return () => {
      isWanted = false;
    };
  }, [url]);
  return found.url === url ? found.color : usual;
}
