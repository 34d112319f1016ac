import { configure } from 'mobx';

// As in the app: states change wherever an answer arrives.
configure({ enforceActions: 'never' });
