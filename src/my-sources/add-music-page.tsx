/*
 * Shows the media library for music, with a state created in the page's scope, and goes back by
 * popping the router.
 */
import { appRouter } from '../app/navigator';
import { definePage } from '../app/page';
import { MusicAddRoute } from '../routes/music-routes';
import { createMediaLibrary, MediaLibraryScreen } from './media-library-screen';

/** The sources, to choose folders with songs from. */
export const AddMusicPage = definePage(MusicAddRoute, {
  createState: ({ scope }) => createMediaLibrary('music', scope),
  view: ({ state }) => (
    <MediaLibraryScreen library={state} contentType="music" onBack={() => appRouter.pop()} />
  ),
});
