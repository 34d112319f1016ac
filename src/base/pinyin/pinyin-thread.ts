/*
 * Runs inside the worker and answers the page's dictionary questions with `answerFrom`.
 */
import { answerPage } from '../own-thread';
import { answerFrom } from './dictionary';

answerPage(answerFrom);
