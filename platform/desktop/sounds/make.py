#!/usr/bin/env python3
"""Makes the suite's three sounds: bells out of a few decaying tones. Run it here after changing them."""
import math
import struct
import wave

RATE = 22050

# (start in seconds, pitch in hertz, loudness)
SOUNDS = {
    # A notification, many times a day: two soft notes upwards.
    "notify.wav": (0.55, 9, [(0.00, 659.3, 0.5), (0.12, 880.0, 0.5)]),
    # A price alert of the user's own: three bright notes that end high.
    "alert.wav": (0.95, 7, [(0.00, 784.0, 0.7), (0.13, 987.8, 0.7), (0.26, 1318.5, 0.8)]),
    # A tracker or a long task reports: one deep knock, twice.
    "talert.wav": (0.70, 12, [(0.00, 392.0, 0.8), (0.20, 392.0, 0.8)]),
}


def sample(time, fading, notes):
    value = 0.0
    for start, pitch, loudness in notes:
        since = time - start
        if since < 0:
            continue
        envelope = min(1.0, since / 0.004) * math.exp(-fading * since)
        tone = math.sin(2 * math.pi * pitch * since) + 0.3 * math.sin(4 * math.pi * pitch * since) * math.exp(-12 * since)
        value += loudness * envelope * tone
    return 0.45 * value


for name, (length, fading, notes) in SOUNDS.items():
    count = int(RATE * length)
    with wave.open(name, "wb") as file:
        file.setnchannels(1)
        file.setsampwidth(2)
        file.setframerate(RATE)
        frames = bytearray()
        for i in range(count):
            closing = min(1.0, (count - i) / (0.05 * RATE))  # ends in silence, without a click
            value = sample(i / RATE, fading, notes) * closing
            frames += struct.pack("<h", int(32767 * max(-1.0, min(1.0, value))))
        file.writeframes(bytes(frames))
