#!/usr/bin/env python3
"""Opens what Lumivex seals, over PyNaCl and nothing of Lumivex, to prove that the formats are what they are said to be.

    read-sealed.py stream KEY FILE         a framed stream or a file stream
    read-sealed.py package KEY FILE        a stream that holds a private copy
    read-sealed.py envelope SECRET FILE    a value sealed for a device, as JSON
    read-sealed.py record KEY FILE         a sealed card or note, as base64

Keys are base64. It prints what it found as JSON; bytes are shown by their size and SHA-256.
"""

import base64
import hashlib
import hmac
import json
import sys

from nacl.public import Box, PrivateKey, PublicKey
from nacl.secret import SecretBox
from nacl.signing import VerifyKey

HEADER, DATA, PACK, PAD, FINAL = 16, 17, 18, 19, 20


def number(data):
    return int.from_bytes(data, "big")


def frames(stream, start, key, prefix):
    """Every frame's plaintext; the nonce is the prefix and the frame's place."""
    at, index = start, 0
    while at < len(stream):
        length = number(stream[at : at + 4])
        sealed = stream[at + 4 : at + 4 + length]
        assert len(sealed) == length, "cut short"
        yield SecretBox(key).decrypt(sealed, prefix + index.to_bytes(8, "big"))
        at, index = at + 4 + length, index + 1


def read_stream(key, stream):
    magic, prefix = stream[:5], stream[5:21]
    if magic == b"LXTM1":
        plain = list(frames(stream, 21, key, prefix))
        header = json.loads(plain[0][1:])
        assert [frame[0] for frame in plain] == [2] + [0] * (len(plain) - 2) + [1]
        content = b"".join(frame[1:] for frame in plain[1:])
        assert not any(content[header["size"] :]), "padding"
        files = [content[: header["size"]]]
        claims = [header["sha256"]]
    else:
        assert magic == b"LXTM2", "neither form"
        commitment = hmac.new(key, b"lx-frames-commit" + prefix, hashlib.sha512).digest()[:32]
        assert stream[21:53] == commitment, "commitment"
        plain = list(frames(stream, 53, key, prefix))
        assert plain[0][0] == HEADER and plain[-1][0] == FINAL
        header = json.loads(plain[0][1:])
        files = unpacked(plain[1:-1])
        final = plain[-1]
        assert number(final[1:9]) == len(stream), "total"
        claims = []
        for index in range(number(final[9:11])):
            record = final[11 + 40 * index : 51 + 40 * index]
            assert number(record[:8]) == len(files[index]), "size"
            claims.append(record[8:].hex())
    assert claims == [hashlib.sha256(data).hexdigest() for data in files], "digest"
    header.pop("pad", None)
    return header, files


def unpacked(plain):
    files, packed = [], b""
    for frame in plain:
        if frame[0] == DATA:
            entry, fill = number(frame[1:3]), number(frame[3:7])
            if entry == len(files):
                files.append(b"")
            files[entry] += frame[7 : 7 + fill]
            assert not any(frame[7 + fill :]), "filler"
        elif frame[0] == PACK:
            packed += frame[1:]
        else:
            assert frame[0] == PAD and not any(frame[1:]), "filler"
    while packed and (any(packed) or not files):
        size = number(packed[:4])
        files.append(packed[4 : 4 + size])
        packed = packed[4 + size :]
    return files


def read_package(archive):
    assert archive[:5] == b"LXPK1"
    at = 5

    def take(length_bytes):
        nonlocal at
        length = number(archive[at : at + length_bytes])
        at += length_bytes + length
        return archive[at - length : at]

    text, signature = take(4), take(4)
    manifest = json.loads(text)
    VerifyKey(base64.b64decode(manifest["sender"]["signKey"])).verify(text, signature)
    entries = {}
    while at < len(archive):
        name = take(2).decode()
        entries[name] = take(4)
    for file in manifest["files"]:
        assert hashlib.sha256(entries["f/" + file["path"]]).hexdigest() == file["sha256"], file["path"]
    return {"manifest": manifest, "entries": {name: facts(data) for name, data in entries.items()}}


def facts(data):
    return {"size": len(data), "sha256": hashlib.sha256(data).hexdigest()}


def main(kind, key, path):
    secret = base64.b64decode(key)
    with open(path, "rb") as file:
        sealed = file.read()
    if kind == "envelope":
        envelope = json.loads(sealed)
        parts = {name: base64.b64decode(envelope[name]) for name in ("epk", "nonce", "ct")}
        box = Box(PrivateKey(secret), PublicKey(parts["epk"]))
        return {"plain": base64.b64encode(box.decrypt(parts["ct"], parts["nonce"])).decode()}
    if kind == "record":
        data = base64.b64decode(sealed)
        return json.loads(SecretBox(secret).decrypt(data[24:], data[:24]))
    header, files = read_stream(secret, sealed)
    return read_package(files[0]) if kind == "package" else {"header": header, "files": [facts(f) for f in files]}


if __name__ == "__main__":
    print(json.dumps(main(*sys.argv[1:])))
