/*
 * Finds the content type to announce for a file from the extension of its path alone, without
 * reading the file.
 */
import { extname } from 'node:path';

const types: Record<string, string> = {
  html: 'text/html; charset=utf-8',
  js: 'text/javascript; charset=utf-8',
  css: 'text/css; charset=utf-8',
  json: 'application/json; charset=utf-8',
  txt: 'text/plain; charset=utf-8',
  wasm: 'application/wasm',
  woff2: 'font/woff2',
  svg: 'image/svg+xml',
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  webp: 'image/webp',
  avif: 'image/avif',
  bmp: 'image/bmp',
  ico: 'image/x-icon',
  mp4: 'video/mp4',
  m4v: 'video/mp4',
  mov: 'video/quicktime',
  webm: 'video/webm',
  // Browsers play many Matroska files when they are called WebM, and none under their own type.
  mkv: 'video/webm',
  ts: 'video/mp2t',
  ogv: 'video/ogg',
  mp3: 'audio/mpeg',
  m4a: 'audio/mp4',
  aac: 'audio/aac',
  flac: 'audio/flac',
  ogg: 'audio/ogg',
  opus: 'audio/ogg',
  wav: 'audio/wav',
  vtt: 'text/vtt; charset=utf-8',
  srt: 'text/plain; charset=utf-8',
  lrc: 'text/plain; charset=utf-8',
};

export function contentType(path: string): string {
  // "Film.MKV" gives ".MKV", then "mkv", and so "video/webm". A name without an extension, or one
  // like ".html" that only begins with a dot, gives an empty key and ends as plain bytes.
  return types[extname(path).slice(1).toLowerCase()] ?? 'application/octet-stream';
}
