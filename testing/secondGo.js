// `npm test` gives a test that fails a second go, and names those that needed it: a busy machine can
// miss a moment. Who runs Jest alone sees each failure at once.
if (process.env.SECOND_GO) jest.retryTimes(1, { logErrorsBeforeRetry: true });
