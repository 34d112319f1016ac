import { browserPlace } from '../../src/host/live-socket';
import { SocketChannels } from '../../src/host/socket-channels';
import { playMusic } from './music-player';
import { drawPlayer } from './player/video-player';
import { drawWebViews } from './web-frames';
import { answerWindow } from './window';

/**
 * The stand-in host's hand in the app's page: it draws over the app what a phone's host draws by
 * itself. The app neither knows nor needs it.
 */
const channels = new SocketChannels(browserPlace(), '/layer');
answerWindow(channels);
drawWebViews(channels);
const music = playMusic(channels);
drawPlayer(channels, { opened: () => music.pause() });
