#!/bin/sh
# Chromium with a debugging port, through which a journey drives the application's windows.
exec "$ZELU_TEST_CHROMIUM" --remote-debugging-port=0 $ZELU_TEST_SWITCHES "$@"
