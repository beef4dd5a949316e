// Browsers have no background tasks.
