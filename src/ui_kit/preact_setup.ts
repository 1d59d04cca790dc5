// Loaded before any view, by the application and by the tests of views alike.
// `preact/compat` gives lengths in styles their pixels and carries the libraries made for React; loaded
// later, it would change the views that are already there.
import 'preact/compat';
// Lets a view follow the signals that it reads.
import '@preact/signals';
import { ValueHolder } from '#core/value_holder.ts';

// Preact knows what may stand in the markup by its constructor. A holder takes over that of a signal.
Reflect.deleteProperty(ValueHolder.prototype, 'constructor');
