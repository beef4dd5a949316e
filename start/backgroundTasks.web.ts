// A browser starts no page for a position.
