import { SaxesParser } from 'saxes';
import type { Steps } from '../../base/steps';

/** What a server tells of one file or folder. Texts are empty when it does not say. */
export interface DavResource extends Readonly<Properties> {
  readonly href: string;
}
type Properties = Record<TextProperty, string> & { isCollection: boolean };
type TextProperty = (typeof textProperties)[number];
const textProperties = ['displayname', 'getlastmodified', 'getcontentlength'] as const;

const BYTES_PER_STEP = 16_384;

/**
 * Reads the answer to PROPFIND: long folders fill megabytes, so in steps. Names count without their
 * prefix, which each server chooses for itself. Fails on anything else, and on a cut answer.
 */
export function* readMultistatus(xml: Uint8Array): Steps<DavResource[]> {
  const reader = new MultistatusReader();
  const parser = new SaxesParser({ position: false });
  parser.on('opentag', ({ name }) => reader.open(name.slice(name.indexOf(':') + 1)));
  parser.on('text', (text) => reader.text(text));
  parser.on('cdata', (text) => reader.text(text));
  parser.on('closetag', () => reader.close());
  parser.on('error', (error) => {
    throw error;
  });
  const decoder = new TextDecoder();
  for (let start = 0; start < xml.length; start += BYTES_PER_STEP) {
    const piece = xml.subarray(start, start + BYTES_PER_STEP);
    parser.write(decoder.decode(piece, { stream: true }));
    yield;
  }
  parser.close();
  return reader.resources;
}

class MultistatusReader {
  readonly resources: DavResource[] = [];
  /** Names of the elements around the place that is being read. */
  readonly #around: string[] = [];
  #text = '';
  #href = '';
  #status = '';
  #block = noProperties();
  #properties = noProperties();

  open(name: string): void {
    if (this.#around.length === 0 && name !== 'multistatus') {
      throw new Error(`<${name}> is no answer to PROPFIND`);
    }
    this.#text = '';
    if (name === 'response') {
      this.#href = '';
      this.#properties = noProperties();
    } else if (name === 'propstat') this.#status = '';
    else if (name === 'prop') this.#block = noProperties();
    else if (name === 'collection') this.#block.isCollection = true;
    this.#around.push(name);
  }

  text(text: string): void {
    this.#text += text;
  }

  close(): void {
    const name = this.#around.pop()!;
    const parent = this.#around.at(-1);
    const text = this.#text.trim();
    if (parent === 'prop') this.#setProperty(name, text);
    else if (name === 'status' && parent === 'propstat') this.#status = text;
    else if (name === 'href' && parent === 'response') this.#href ||= text;
    else if (name === 'prop' && parent === 'response') this.#properties = this.#block;
    // What a server does not have comes in a block of its own, with status 404.
    else if (name === 'propstat' && /^$|\s200\b/.test(this.#status)) this.#properties = this.#block;
    else if (name === 'response') this.resources.push({ href: this.#href, ...this.#properties });
  }

  #setProperty(name: string, text: string): void {
    const property = textProperties.find((each) => each === name);
    if (property) this.#block[property] = text;
  }
}

function noProperties(): Properties {
  return { displayname: '', getlastmodified: '', getcontentlength: '', isCollection: false };
}
