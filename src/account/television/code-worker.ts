import readCode from 'jsqr';

/** Looks for a code beside the page's thread, which goes on drawing what the camera sees. */
self.onmessage = ({ data: { data, width, height } }: MessageEvent<ImageData>) => {
  self.postMessage(readCode(data, width, height)?.data ?? null);
};
