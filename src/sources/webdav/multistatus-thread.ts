/*
 * Parses long PROPFIND answers in a worker, off the main thread.
 */
import { answerPage } from '../../base/own-thread';
import { runSteps } from '../../base/steps';
import { readMultistatus } from './multistatus';

answerPage((xml: Uint8Array) => runSteps(readMultistatus(xml)));
